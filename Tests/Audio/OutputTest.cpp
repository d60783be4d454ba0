#include "Packer/PackSound.h"
#include "Platform/Sound/Sound.h"
#include "Platform/Sound/System.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/RunUntil.h"
#include "Tests/Support/TemporaryFolder.h"
#include <SDL.h>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

TEST(SoundOutput, APackedGameWithoutADevicePlaysOnInSilence) {
    PackedGame game({{"Quay", [](auto& scene) {
                          const PackedObject clip = PackSoundSamples("Second", {std::vector<float>(44100, 0.5f)});
                          AddComponent(Place(scene, "Bell"), "AudioSource", {{"m_audioClip", clip}});
                      }}});
    AudioSource& source = *FindObjectsOfClass<AudioSource>().at(0);
    game.RunFrames(8, 0.1);
    EXPECT_TRUE(source.IsPlaying());
    game.RunFrames(5, 0.1);
    EXPECT_FALSE(source.IsPlaying());

    GetAudioManager().ReloadFMOD(); // the clip has freed its bytes, and reads them from its file again
    source.Play();
    EXPECT_TRUE(source.IsPlaying());
}

TEST(SoundOutput, ADeviceMixesAStreamOnItsOwnThreadAndTheHandleEnds) {
    using namespace SoundKit;
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
    ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
    {
        System system;
        system.Init({});
        const std::string file = EncodeWAV({std::vector<float>(6000, 0.5f)});
        std::unique_ptr<Sound> sound;
        Sound::Create(OpenMemoryFile({reinterpret_cast<const uint8_t*>(file.data()), file.size()}), kCreateStream, {},
                      sound);
        Channel channel;
        ASSERT_EQ(system.PlaySound(*sound, false, kDefaultPriority, channel), Result::Ok);
        system.Update();
        while (channel.IsPlaying() && SDL_GetTicks() < 60000) std::this_thread::yield();
        EXPECT_EQ(int(channel.SetVolume(1)), 36);
    }
    SDL_Quit();
}

TEST(SoundOutput, ADeviceThatWillNotOpenIsAFailureButTheSystemRuns) {
    using namespace SoundKit;
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "disk", SDL_HINT_OVERRIDE);
    setenv("SDL_DISKAUDIOFILE", "/dev/null/unwritable", true);
    ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
    {
        System system;
        EXPECT_EQ(system.Init({}), Result::OutputFailed);
        EXPECT_TRUE(system.IsRunning());
    }
    SDL_Quit();
    unsetenv("SDL_DISKAUDIOFILE");
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
}

TEST(SoundOutput, AGameThatLosesItsDevicePlaysOnThroughTheNext) {
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "disk", SDL_HINT_OVERRIDE);
    const TemporaryFolder folder;
    const std::string next = folder / "heard";
    setenv("SDL_DISKAUDIOFILE", "/dev/full", true); // this device is lost as soon as it is written to
    ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
    {
        PackedGame game(
            {{"Quay", [](auto& scene) {
                  const PackedObject clip = PackSoundSamples("Tone", {std::vector<float>(44100, 0.5f)});
                  AddComponent(Place(scene, "Bell"), "AudioSource", {{"m_audioClip", clip}, {"Loop", true}});
              }}});
        setenv("SDL_DISKAUDIOFILE", next.c_str(), true);
        const auto isHeard = [&] {
            std::ifstream file(next, std::ios::binary);
            return std::any_of(std::istreambuf_iterator<char>(file), {}, [](char byte) { return byte != 0; });
        };
        EXPECT_TRUE(RunUntil([&] { game.RunFrames(); }, isHeard, 20));
    }
    SDL_Quit();
    unsetenv("SDL_DISKAUDIOFILE");
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
}
