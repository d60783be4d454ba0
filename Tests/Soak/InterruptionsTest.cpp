// Interruptions that a system may cause at any moment, in each level of the sample and through the real shell.
#include "Classes/Rehearsal.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Canvas.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Samples/Levels/SampleLevels.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Soak/Devices.h"
#include "Tests/Soak/GLNames.h"
#include "Tests/Soak/Soak.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/RunUntil.h"
#include <gmock/gmock.h>

namespace Api = UlmarEngine;

namespace {
// kUpright is kWide turned by a quarter, the size expected once the machine is held in portrait.
// Each size used with ExpectCalmPicture needs its own calm run in the first test.
constexpr App::Size kWide = {120, 80}, kUpright = {80, 120}, kLarger = {160, 90};
constexpr int kFramesToComeAlive = 5, kFramesToSettle = 2;

struct Interruptions : OnEachDevice {};

/// Short runs use only the office, which has the harbour, text in dynamic fonts, canvases and a GUI window.
std::vector<std::string> ChooseLevels() {
    if (!ChooseLength(false, true)) return {"Office"};
    std::vector<std::string> names;
    for (const LevelSource& level : GetSampleLevels()) names.push_back(level.name);
    return names;
}

/// To look at the pictures afterwards, name a folder in ULMAR_PICTURES.
std::string GetPicturePath(const std::string& level, const std::string& moment) {
    // The device, level and moment are all in the name, so pictures don't overwrite each other:
    // "ES3-Office-120x80.png" is a calm one, and "ES3-Office-turn.png" is compared with a calm one
    // of 80x120.
    const char* folder = getenv("ULMAR_PICTURES");
    return (folder ? folder : GetPackedSample()) + "/" + Interruptions::GetParam().name + "-" + level + "-" + moment +
           ".png";
}
std::string NameSize(App::Size size) {
    return std::to_string(int(size.width)) + "x" + std::to_string(int(size.height));
}

// The pictures are drawn into canvases of the same size, so that ExpectCalmPicture can walk both
// arrays with one index.
std::vector<uint8_t> LoadPixels(const std::string& path, App::Size size) {
    App::Canvas canvas(int(size.width), int(size.height), 1);
    canvas.DrawPicture(*App::Picture::Load(path), {0, 0, size.width, size.height});
    const auto pixels = canvas.GetPixels();
    return {pixels.begin(), pixels.end()};
}

/// Stops the game's time afterwards, so that pictures stay comparable however many frames follow.
void PlayAndFreeze(SampleInShell& game) {
    // Callers have set the time scale to 0 before the level loads, so the game's time stands still
    // in these frames. The frames at scale 1 are then equally many in a calm and in an interrupted
    // game.
    game.RunFrames(kFramesToSettle); // time steps differ right after a level has loaded
    Api::Time::SetTimeScale(1);
    game.RunFrames(kFramesToComeAlive);
    Api::Time::SetTimeScale(0);
}

/// Compares the screen with the picture of a game that had this size all along, and was never interrupted.
void ExpectCalmPicture(SampleInShell& game, const std::string& level, const std::string& after, App::Size size) {
    constexpr int kChannelTolerance = 16;
    constexpr double kMostDifferentShare = 0.01; // small text changes a little when glyphs are packed again
    SCOPED_TRACE(level + " after " + after);
    game.RunFrames(kFramesToSettle);
    EXPECT_THAT(TakeReports(), testing::IsEmpty());
    // A wrong size would make the comparison below meaningless. The ASSERT lines leave only this
    // function, so the caller still goes on to its next interruption.
    ASSERT_EQ((App::Size{double(Api::Screen::width()), double(Api::Screen::height())}), size);
    ASSERT_TRUE(SavePictureOfScreen(GetPicturePath(level, after)));
    const std::vector<uint8_t> pixels = LoadPixels(GetPicturePath(level, after), size);
    const std::vector<uint8_t> calm = LoadPixels(GetPicturePath(level, NameSize(size)), size);
    int different = 0;
    // This counts channels, not pixels. A channel that is off by 16 still passes, and one that is
    // off by 17 counts. Of 40,000 channels, 400 may differ.
    for (size_t i = 0; i < pixels.size(); ++i) different += std::abs(pixels[i] - calm[i]) > kChannelTolerance;
    EXPECT_LE(different / double(pixels.size()), kMostDifferentShare);
}

// Moves the machine's clock ahead while the app is in the background, and checks that the player
// makes no frame although the machine goes on stepping.
void PauseForAMinute(SampleInShell& game) {
    App::EnterBackground();
    const int frames = Api::Time::frameCount();
    game.machine.time += 60;
    game.machine.Step(kFramesToSettle);
    EXPECT_EQ(Api::Time::frameCount(), frames);
    App::Activate();
}

void LoseContextIfAny() {
    // LoseGLContext casts the main surface to the OpenGL one, so it must not run on Metal.
    if (Interruptions::GetParam().api != kRenderingAPIMetal) LoseGLContext();
}

void LoadAmidInterruptions(SampleInShell& game, const std::string& level) {
    // Only starts the load. The pause, the loss and the turns follow without waiting for it, and
    // WaitForAllOperations at the end makes sure that the level is there before the caller plays
    // it.
    Api::Application::LoadLevelAsync(Script::String(level));
    game.RunFrames();
    PauseForAMinute(game);
    LoseContextIfAny();
    // Landscape comes last, because the caller compares its first pictures at kWide.
    for (const App::Orientation orientation : {App::Orientation::Portrait, App::Orientation::LandscapeLeft}) {
        game.machine.Hold(orientation);
        game.RunFrames();
    }
    GetPreloadManager().WaitForAllOperations();
}
} // namespace

INSTANTIATE_TEST_SUITE_P(On, Interruptions, testing::ValuesIn(kSoakDevices), OnEachDevice::GetName);

// The calm games come first, one for each size, and leave their pictures as files. The interrupted
// game runs in a child of its own and reads them from there, so a change to the number of frames
// or to the time scale has to be made on both sides.
TEST_P(Interruptions, LeaveThePictureAsItWouldHaveBeen) {
    for (const App::Size size : {kWide, kUpright, kLarger})
        PlayInChild([&] {
            SampleInShell game(GetOptions(ChooseLevels()[0], size));
            Api::Time::SetTimeScale(0);
            for (const std::string& level : ChooseLevels()) {
                game.LoadLevel(level);
                PlayAndFreeze(game);
                // Matches the frames that ExpectCalmPicture runs before it takes its own picture.
                game.RunFrames(kFramesToSettle);
                ASSERT_TRUE(SavePictureOfScreen(GetPicturePath(level, NameSize(size))));
            }
        });
    PlayInChild([] {
        WatchGLNames();
        SampleInShell game(GetOptions(ChooseLevels()[0], kWide));
        Api::Time::SetTimeScale(0);
        for (const std::string& level : ChooseLevels()) {
            LoadAmidInterruptions(game, level);
            PlayAndFreeze(game);
            PauseForAMinute(game);
            ExpectCalmPicture(game, level, "pause", kWide);
            game.machine.Hold(App::Orientation::Portrait);
            ExpectCalmPicture(game, level, "turn", kUpright);
            game.machine.Hold(App::Orientation::LandscapeRight);
            game.RunFrames();
            App::GetMainScreen().Resize(kLarger, 1);
            ExpectCalmPicture(game, level, "resize", kLarger);
            // Going back to kWide checks that nothing of the larger size remains. It also sets the
            // size that the loss below and the next level start from.
            App::GetMainScreen().Resize(kWide, 1);
            ExpectCalmPicture(game, level, "return", kWide);
            LoseContextIfAny();
            ExpectCalmPicture(game, level, "loss", kWide);
        }
    });
}

// Queues two loads and lets the game go out of scope at one of three moments: before any frame,
// after RunFrames, or once the loading thread has produced objects.
TEST_P(Interruptions, AQuitWhileALevelLoadsEndsInSilence) {
    enum Moment { kQueued, kBegun, kHalfRead };
    const std::vector<std::string> levels = ChooseLevels();
    for (size_t i = 0; i < levels.size(); ++i)
        for (const Moment moment : {kQueued, kBegun, kHalfRead})
            PlayInChild([&] {
                SampleInShell game(GetOptions(levels[i]));
                const bool additive = i % 2; // adds the same level once more, since lightmap modes must agree
                // Short runs have only "Office", so i is 0 and the next level is "Market". At full
                // length, level 0 is followed by level 1, and level 1 by itself, added to the
                // scene.
                const std::string next = additive ? levels[i] : i + 1 < levels.size() ? levels[i + 1] : "Market";
                Api::Application::LoadLevelAsync(Script::String(next), -1, additive);
                Api::Application::LoadLevelAsync(Script::String(levels[i]));
                if (moment != kQueued) game.RunFrames();
                if (moment == kHalfRead)
                    RunUntil([] {}, [] { return GetPersistentManager().HasThreadLoadedObjects(); }, 1);
                // Shows that the quit really falls into a load; a load that had finished would
                // make the test pass for nothing.
                EXPECT_TRUE(Api::Application::isLoadingLevel());
            });
}

TEST(Start, AQuitUnderTheSplashScreenEndsInSilence) {
    PlayInChild([] {
        App::SteppedMachine machine;
        SetBundleFolder(GetPackedSample());
        EngineParseCommandLine(0, nullptr);
        UlmarAppController controller;
        // End comes before Run, so the engine must not have become ready by the time Run returns,
        // which the last check confirms.
        machine.End();
        machine.Run(controller);
        EXPECT_FALSE(controller.IsEngineReady());
    });
}
