/*
 * Opens the real speaker on SDL's disk driver, which writes the sound to a file, and measures how
 * much was buffered. The hints and variables must be set before SDL opens the device, and the
 * speaker must be closed before SDL_Quit.
 */
#include "Platform/Media/Speaker.h"
#include "Tests/Support/RunUntil.h"
#include "Tests/Support/TemporaryFolder.h"
#include <SDL.h>
#include <filesystem>
#include <gtest/gtest.h>

TEST(MovieSpeaker, BuffersTooLittleForSpeechToTrailTheLips) {
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "disk", SDL_HINT_OVERRIDE);
    const TemporaryFolder folder;
    const std::string heard = folder / "heard";
    setenv("SDL_DISKAUDIOFILE", heard.c_str(), true);
    setenv("SDL_DISKAUDIODELAY", "300", true); // in milliseconds, after each buffer
    ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
    {
        const auto speaker = Media::openSpeaker();
        ASSERT_TRUE(speaker);
        EXPECT_TRUE(RunUntil([] {}, [&] { return std::filesystem::file_size(heard) > 0; }));
    }
    SDL_Quit();
    // The long delay leaves little more than the first buffer in the file. For two channels at
    // 48000 Hz, the limit of 0.06 s would be 23040 bytes.
    const double samples = double(std::filesystem::file_size(heard)) / sizeof(float);
    EXPECT_LT(samples / Media::Speaker::kChannels / Media::Speaker::kSampleRate, 0.06);
    unsetenv("SDL_DISKAUDIOFILE");
    unsetenv("SDL_DISKAUDIODELAY");
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
}
