/*
 * Drives the video player on a stepped machine and checks its pictures, sound and events. Loading
 * takes effect with the next step; after PlayToTexture, each step moves the clock by 1/60 s, and
 * CurFrameTexture fetches the picture that is due. The test movies carry their frame number in the
 * red of the picture and a slowly rising level in the sound, so one pixel or one sample tells the
 * position. An Ear replaces the sound device and collects what the player queues.
 */
#include "Classes/Ulmar/VideoPlayer.h"
#include "Platform/App/Notifications.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/Media/Speaker.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestBroadcast.h"
#include "Tests/Support/TestMovie.h"
#include "Tests/Video/TexturePixel.h"
#include <fstream>
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {
// Global because the player owns its Ear and the tests can't reach it. Left and right samples
// alternate, so a second of sound is 96000 entries.
std::vector<float> s_Heard;
struct Ear : Media::Speaker {
    void Queue(std::span<const float> samples) override {
        s_Heard.insert(s_Heard.end(), samples.begin(), samples.end());
    }
    void Clear() override { s_Heard.clear(); }
};

struct VideoPlayerTest : testing::Test, VideoPlayerDelegate {
    VideoPlayerTest() {
        player.delegate = this;
        s_Heard.clear();
        Media::openSpeaker = []() -> std::unique_ptr<Media::Speaker> { return std::make_unique<Ear>(); };
    }
    // deviceSpeaker took its value before the constructor's body replaced the function, so this
    // puts the real one back for other tests.
    ~VideoPlayerTest() override { Media::openSpeaker = deviceSpeaker; }
    void OnPlayerReady() override { events += "ready "; }
    void OnPlayerDidFinishPlayingVideo() override { events += "end "; }

    void Load(const std::string& url) {
        // True only means that the load was accepted: movies that can't be played pass here too
        // and are reported during the step.
        ASSERT_TRUE(player.LoadVideo(url));
        machine.Step();
    }
    /// The number of the frame in the texture; -1 for none.
    int GetFrame() {
        const intptr_t texture = player.CurFrameTexture();
        // The division also drops a small excess of red that decoding may add.
        return texture ? int(ReadTexturePixel(texture, 1, 1) & 0xFF) / TestMovie::kRedPerFrame : -1;
    }

    decltype(Media::openSpeaker) deviceSpeaker = Media::openSpeaker;
    App::SteppedMachine machine;
    GLScreen screen{2};
    TestMovie movie;
    // Declared after the machine and the screen, so the player is destroyed while both still
    // exist.
    VideoPlayer player;
    std::string events;
};
} // namespace

TEST_F(VideoPlayerTest, AFileMayBeNamedByAnEscapedURL) {
    std::string path = movie.path;
    // Only the dot of the extension is escaped. The player must turn %2E back into a dot to find
    // the file.
    path.replace(path.rfind('.'), 1, "%2E");
    Load("file://" + path);
    EXPECT_EQ(player.GetDurationSeconds(), TestMovie::kSeconds);
}

TEST_F(VideoPlayerTest, TheTextureIsOneFrameAheadOfTheClockAlsoAfterSeeks) {
    // Without a movie, playing is refused and the duration is 0.
    EXPECT_FALSE(player.PlayToTexture());
    EXPECT_EQ(player.GetDurationSeconds(), 0);
    Load(movie.path);
    EXPECT_EQ(player.GetDurationSeconds(), TestMovie::kSeconds);
    EXPECT_EQ(player.GetVideoSize(), (App::Size{TestMovie::kWidth, TestMovie::kHeight}));
    ASSERT_TRUE(player.PlayToTexture());

    machine.Step(33); // 0.55 s
    // At 0.55 s the clock is within frame 5, as each lasts 0.1 s, and the texture already holds
    // frame 6.
    EXPECT_EQ(GetFrame(), 6);
    {
        GLCallCounter calls;
        player.CurFrameTexture();
        EXPECT_EQ(calls.CountAll(), 0) << "a frame is sampled once";
    }
    // SeekTo takes a share of the duration, not seconds: 0.7 of about 1.5 s is 1.05 s, in frame
    // 10, so the texture shows 11.
    player.SeekTo(0.7f);
    EXPECT_EQ(GetFrame(), 11);
    // This one takes seconds: 0.25 s lies in frame 2, so the texture shows 3.
    player.SeekToTimestamp(0.25);
    EXPECT_EQ(GetFrame(), 3);

    machine.Step(120);
    EXPECT_EQ(events, "ready end ");
    EXPECT_EQ(GetFrame(), -1);
    // Back at frame 0 the texture is again one ahead. Until then the finished movie has no
    // texture.
    player.Rewind();
    EXPECT_EQ(GetFrame(), 1);
}

TEST_F(VideoPlayerTest, SoundFollowsSeeksAndVolumeAlsoWithoutAPicture) {
    const TestMovie sound({.hasVideo = false});
    Load(sound.path);
    ASSERT_TRUE(player.PlayToTexture());
    // The lack of a picture is printed as an error, yet PlayToTexture succeeds and the sound
    // plays.
    EXPECT_THAT(TakePrintedText(), HasSubstr("[prepareReader]Error: canAddOutput returned false"));
    player.SetAudioVolume(0.5f);
    player.SeekToTimestamp(1.05);
    machine.Step();
    ASSERT_FALSE(s_Heard.empty());
    // The level at time t is t / 4, and the volume halves it: 1.05 / 4 * 0.5 = 0.13125.
    EXPECT_NEAR(s_Heard[0], 1.05 / 2 * 0.5 * 0.5, 1e-4);
    EXPECT_EQ(GetFrame(), -1);
    player.Pause();
    machine.Step(10);
    // Pausing must also discard what was already queued, or the old samples would still be here.
    EXPECT_TRUE(s_Heard.empty());
}

TEST_F(VideoPlayerTest, SoundThatBeginsLaterThanThePictureWaits) {
    const TestMovie late({.soundDelay = 5});
    Load(late.path);
    player.PlayToTexture();
    machine.Step(60);
    for (const double start : {0.0, 0.2}) {
        const auto firstSound = std::ranges::find_if(s_Heard, [](float sample) { return sample != 0; });
        // The silence is measured in sample pairs. Sound begins at 0.5 s, so 24000 pairs of
        // silence come first from the start, and 14400 after the seek to 0.2 s.
        EXPECT_NEAR(double(firstSound - s_Heard.begin()) / 2 / 48000, 0.5 - start, 0.001);
        player.SeekToTimestamp(0.2);
        machine.Step(60);
    }
}

TEST_F(VideoPlayerTest, SoundStaysInStepWhenALevelLoadsMeanwhile) {
    Load(movie.path);
    player.PlayToTexture();
    machine.Step(30);
    s_Heard.clear();
    machine.time = machine.time + 0.8; // one long frame, in which the speaker runs dry
    machine.Step();
    ASSERT_FALSE(s_Heard.empty());
    // 31 steps and the long frame make about 1.32 s, a level of 0.33. Sound that went on from
    // where it ran dry would be near 0.13.
    EXPECT_NEAR(s_Heard[0], (0.8 + 31 / 60.0) / 4, 0.01);
}

TEST_F(VideoPlayerTest, AnHDBroadcastShowsTheRightFrameInItsColours) {
    const TestBroadcast broadcast;
    Load(broadcast.path);
    player.PlayToTexture();
    // The times jump forwards, back and forwards again, with no step between a seek and its
    // picture. At 1.25 s frame 13 is due, with a blue of 135 and a green of 118.
    for (const auto& [time, frame] : {std::pair(1.25, 13), {0.35, 4}, {1.65, 17}}) {
        player.SeekToTimestamp(time);
        const uint32_t pixel = ReadTexturePixel(player.CurFrameTexture(), 1, 1);
        const int green = pixel >> 8 & 0xFF, blue = pixel >> 16 & 0xFF;
        EXPECT_NEAR(blue, 10 * frame + 5, 3);
        EXPECT_NEAR(green, blue - 17, 3);
    }
}

TEST_F(VideoPlayerTest, ARecordingPlaysToItsEnd) {
    const TestMovie recording({.isRecording = true});
    Load(recording.path);
    EXPECT_NEAR(player.GetDurationSeconds(), TestMovie::kSeconds, 0.01);
    player.PlayToTexture();
    machine.Step(60);
    // After one second the recording must still be running, although its duration is known only
    // roughly.
    EXPECT_EQ(events, "ready ");
    EXPECT_NE(player.CurFrameTexture(), 0);
    machine.Step(70);
    EXPECT_EQ(events, "ready end ");
}

TEST_F(VideoPlayerTest, PausesWhileTheApplicationIsInactive) {
    Load(movie.path);
    player.PlayToTexture();
    machine.Step(33);
    App::PostNotification(App::kWillResignActive);
    // Cleared after the notification, so that whatever is heard from here on was queued while
    // inactive.
    s_Heard.clear();
    machine.Step(120); // longer than the movie
    EXPECT_THAT(s_Heard, testing::IsEmpty());
    EXPECT_EQ(GetFrame(), 6);
    App::PostNotification(App::kDidBecomeActive);
    machine.Step(6);
    EXPECT_THAT(s_Heard, testing::Not(testing::IsEmpty()));
    // The clock stood still at 0.55 s. Six steps bring it to 0.65 s, so frame 7 follows 6 as if
    // there had been no break.
    EXPECT_EQ(GetFrame(), 7);
    EXPECT_EQ(events, "ready ");
}

TEST_F(VideoPlayerTest, ARouteChangeResumesOnce) {
    Load(movie.path);
    player.PlayToTexture();
    player.Pause();
    App::PostNotification(App::kAudioRouteChanged);
    // The player resumes when it is next asked for a picture, and this uses up the request: after
    // the second pause the same call changes nothing.
    player.CurFrameTexture();
    EXPECT_TRUE(player.IsPlaying());
    player.Pause();
    player.CurFrameTexture();
    EXPECT_FALSE(player.IsPlaying());
}

TEST_F(VideoPlayerTest, ReportsMoviesThatCannotBePlayed) {
    const std::string playlist = movie.path + ".txt";
    std::ofstream(playlist) << "ffconcat version 1.0\nfile " << movie.path.substr(movie.path.rfind('/') + 1) << "\n";
    // The playlist and the concat URL both lead to a movie that exists, but they must be refused
    // like the path where there is none.
    for (const std::string& url : {movie.path + ".missing", playlist, "concat:" + movie.path}) {
        Load(url);
        EXPECT_THAT(TakePrintedText(), HasSubstr("[prepareAsset]Error: " + url));
    }
    unlink(playlist.c_str());

    player.LoadVideo(movie.path);
    player.UnloadPlayer(); // before the load has run
    machine.Step();
    // An unloaded movie must report neither that it is ready nor that it has ended.
    EXPECT_EQ(events, "");
}
