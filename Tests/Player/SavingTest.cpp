/*
 * Checks when preferences get from memory to disk and which folder a game's documents go to. The
 * first test reads the stored file from outside while a game runs, and again after it has ended.
 */
#include "Platform/App/System/Folders.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Tests/Player/Game.h"
#include "Tests/Support/RunUntil.h"
#include "Tests/Support/TemporaryFolder.h"
#include <gmock/gmock.h>

namespace {
struct LastWords : UlmarEngine::ScriptBehaviour {
    static void Describe(Script::Description<LastWords>& type) {
        type.Class<ScriptBehaviour>("LastWords");
        type.Method("OnDestroy", &LastWords::OnDestroy);
    }
    void OnDestroy() { PlayerPrefs::SetInt("coins", 3); }
};
} // namespace

TEST(Saving, PreferencesReachTheDiskSoonOnLosingFocusAndAfterTheLastScript) {
    const TemporaryFolder folder;
    const std::string path = folder / "preferences";
    // Reads the file anew on each call, so it sees what was stored and not what the game holds in
    // memory.
    auto storedCoins = [&] { return App::ReadProperties(path)["coins"].ToInt(); };
    {
        PlayedGame game;
        game.machine.preferences.Open(path);
        Script::New<UlmarEngine::GameObject>("Speaker")->AddComponent<LastWords>();
        PlayerPrefs::SetInt("coins", 1);
        game.Frame();
        // One frame after the change the file doesn't have it yet; storing follows some frames
        // later.
        EXPECT_EQ(storedCoins(), 0);
        EXPECT_TRUE(RunUntil([&] { game.Frame(); }, [&] { return storedCoins() == 1; }));

        PlayerPrefs::SetInt("coins", 2);
        // No frame runs between this call and the check, so losing focus has to store at once.
        EngineSetFocus(false);
        EXPECT_EQ(storedCoins(), 2);
    }
    // The script sets 3 while it is being destroyed, so the last store must come after the scripts
    // are gone.
    EXPECT_EQ(storedCoins(), 3);
}

TEST(Saving, EachGameHasItsOwnFolderAndStaysInIt) {
    SetGameName("Harbour");
    EXPECT_THAT(GetDocumentsFolder(), testing::EndsWith("/Harbour"));
    // The slash becomes an underscore and another one goes in front, which leaves a single folder
    // name that can't lead upwards.
    SetGameName("../Other");
    EXPECT_THAT(GetDocumentsFolder(), testing::EndsWith("/_.._Other"));
    SetGameName("");
}
