/*
 * Starts, pauses and ends the player and checks what scripts and the surrounding shell notice of
 * it. Most tests play a generated game whose Witness component records its calls as text, which a
 * test takes and compares after each step. The tests in which the process itself ends run as death
 * tests and compare exit code and error output.
 */
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Settings/QualitySettings.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Player/Game.h"
#include "Tests/Player/Witness.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TemporaryFolder.h"
#include <gmock/gmock.h>

using testing::HasSubstr;

static void MakeWitness() { Script::New<UlmarEngine::GameObject>("Witness")->AddComponent<Witness>(); }

TEST(PlayerLife, StartsAndEndsSeveralTimesInOneProcess) {
    for (int round = 0; round < 3; ++round) {
        // The record is static and outlives a game, so each round begins by emptying it.
        Witness::Take();
        {
            PlayedGame game({MakeWitness});
            EXPECT_EQ(GetBuildSettings().levels.size(), 1u);
            game.Frame();
            EXPECT_EQ(Witness::Take(), "Awake FixedUpdate Update LateUpdate");
        }
        // The game ended with the scope above, and its scripts heard of the quit before they were
        // destroyed.
        EXPECT_EQ(Witness::Take(), "Quit OnDestroy");
        // An object that outlived its game would be counted here and would carry over into the
        // next round.
        EXPECT_EQ(FindInstanceIDsOfClass(Object::kClassID).size(), 0u);
    }
}

TEST(PlayerLife, PausingTellsScripts) {
    PlayedGame game({MakeWitness});
    Witness::Take();
    // Pausing is a state of its own: frames already stand still, but the engine doesn't count as
    // paused yet and scripts haven't been told.
    SetPlayerPause(PauseState::Pausing);
    game.Frame();
    EXPECT_FALSE(EngineIsPaused());
    EXPECT_EQ(Witness::Take(), ""); // no frame, and no message
    // Resuming is reported even though no pause was.
    EngineSetPaused(false);
    EXPECT_EQ(Witness::Take(), "Resume");
    EngineSetPaused(true);
    EngineSetPaused(true);
    SetPlayerPause(PauseState::Pausing);
    EXPECT_TRUE(EngineIsPaused());
    game.Frame();
    // Two calls that pause give one message, and asking for Pausing afterwards doesn't undo the
    // pause.
    EXPECT_EQ(Witness::Take(), "Pause");
    EngineRunFrameUnconditionally(); // the last frame before the game leaves the screen
    EXPECT_THAT(Witness::Take(), HasSubstr("Update"));

    EngineSetFocus(false);
    EXPECT_EQ(Witness::Take(), "NoFocus");
    GetBuildSettings().version = "2.6.1f3"; // games of that time don't know the message
    GetBuildSettings().AwakeAfterLoad(kAwakeFieldsWritten);
    EngineSetFocus(true);
    EXPECT_EQ(Witness::Take(), "");
}

TEST(PlayerLife, AScriptMayPreventTheEnd) {
    PlayedGame game({MakeWitness});
    // The hook runs inside the script's quit handler, after "Quit" was noted. Withdrawing the
    // request there makes the cleanup return false and the game run on.
    Witness::duringQuit = [] { GetInputManager().quitRequested = false; };
    EXPECT_FALSE(PlayerCleanup(true, false));
    EXPECT_EQ(GetPlayerPause(), PauseState::Running);
    game.Frame();
    EXPECT_THAT(Witness::Take(), HasSubstr("Quit FixedUpdate Update"));
    EXPECT_TRUE(PlayerQuit(true));
    // The hook is static. It has to go before the game is destroyed at the end of the test, since
    // that sends the quit message again.
    Witness::duringQuit = nullptr;
}

TEST(PlayerLife, TheShellReadsTheGamesSettings) {
    PlayedGame game;
    int width = 0, height = 0;
    EngineGetRequestedResolution(width, height);
    EXPECT_EQ(width, 320);
    // A setting of 3 allows 2 and 3 but not 4, while -1 allows 4 as well.
    GetPlayerSettings().targetIOSGraphics = 3;
    EXPECT_TRUE(EngineIsRenderingAPIAllowed(2) && EngineIsRenderingAPIAllowed(3));
    EXPECT_FALSE(EngineIsRenderingAPIAllowed(4));
    GetPlayerSettings().targetIOSGraphics = -1;
    EXPECT_TRUE(EngineIsRenderingAPIAllowed(4));
    EXPECT_EQ(EngineGetTargetFrameRate(), 30);
    // The shell offers 8 samples, but the answer is the value from the current quality level.
    EXPECT_EQ(EngineGetAntiAliasingSamples(8), GetQualitySettings().GetCurrent().antiAliasing);
}

/// In these tests the player ends the process.
struct PlayerDeath : testing::Test {
    // In this style the child process runs the test anew up to its own death test. Whatever a
    // death test needs must therefore be made in the fixture or in the test body before it.
    PlayerDeath() { GTEST_FLAG_SET(death_test_style, "threadsafe"); }
    const TemporaryRoot folder;
};

TEST_F(PlayerDeath, AMissingOrBrokenGame) {
    auto start = [](const std::string& folder) {
        SetReportObserver(nullptr);
        // A death test compares only the error output, so what is printed to standard output is
        // sent there too.
        dup2(STDERR_FILENO, STDOUT_FILENO);
        App::SteppedMachine machine;
        EngineParseCommandLine(0, nullptr);
        EngineInitWithoutGraphics(folder.c_str());
    };
    // Each start gets one step further than the last, because one more file exists by then, though
    // its content is useless.
    EXPECT_EXIT(start("/no/such/game"), testing::ExitedWithCode(1), "No mainData file was found, quitting player!");
    CreateDirectoryRecursive(folder / "Data");
    WriteBytesToFile("nonsense", 8, folder / "Data/mainData");
    EXPECT_EXIT(start(folder.path), testing::ExitedWithCode(1),
                "No .*/Data/ulmar default resources file was found, quitting player!");
    WriteBytesToFile("nonsense", 8, folder / "Data/ulmar default resources");
    EXPECT_EXIT(start(folder.path), testing::ExitedWithCode(1),
                "PlayerInitEngineNoGraphics settings: Could..... not preload global game manager #0   i=0");
}

TEST_F(PlayerDeath, AGameThatWantsToEnd) {
    // A statement that simply returns would fail the test, so the process has to end by itself
    // within this block.
    EXPECT_EXIT(
        {
            PlayedGame game;
            UlmarEngine::Application::Quit();
            game.Frame();
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(PlayerDeath, AScriptOrALibraryThatExits) {
    EXPECT_EXIT(
        {
            PlayedGame game({[] {}, [] {}});
            UlmarEngine::Application::LoadLevelAsync("Scene1", -1, true, true);
            exit(3);
        },
        testing::ExitedWithCode(3), "");
}
