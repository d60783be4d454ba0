#include "Runtime/Settings/PlayerPrefs.h"
#include "Platform/App/System/Preferences.h"
#include "Runtime/Core/Preferences.h"
#include "Tests/Settings/World.h"
#include "Tests/Support/TemporaryFolder.h"

namespace {
struct PlayerPrefsTest : SettingsTest {
    const TemporaryFolder folder;
};
} // namespace

TEST_F(PlayerPrefsTest, EachPreferenceHasOneType) {
    PlayerPrefs::SetInt("int", -5);
    PlayerPrefs::SetFloat("float", 2);
    PlayerPrefs::SetString("text", "7 @ home");
    App::GetPreferences().Set("flag", {true}); // booleans come only from other parts of the program
    EXPECT_EQ(PlayerPrefs::GetInt("int", 9), -5);
    EXPECT_EQ(PlayerPrefs::GetInt("float", 9), 9);
    EXPECT_EQ(PlayerPrefs::GetInt("text", 9), 9);
    EXPECT_EQ(PlayerPrefs::GetInt("flag", 9), 1);
    EXPECT_EQ(PlayerPrefs::GetFloat("int", 9), 9);
    EXPECT_EQ(PlayerPrefs::GetFloat("float", 9), 2);
    EXPECT_EQ(PlayerPrefs::GetString("int", "none"), "none");
    EXPECT_EQ(PlayerPrefs::GetString("text", "none"), "7 @ home");
    EXPECT_EQ(PlayerPrefs::GetString("missing", "none"), "none");
}

TEST_F(PlayerPrefsTest, AtSignsInKeysAreUnderscores) {
    PlayerPrefs::SetInt("a@b", 1);
    EXPECT_EQ(PlayerPrefs::GetInt("a_b", 0), 1);
    PlayerPrefs::DeleteKey("a@b");
    EXPECT_FALSE(PlayerPrefs::HasKey("a_b"));
    PlayerPrefs::SetInt("a", 1);
    PlayerPrefs::SetString("b", "");
    EXPECT_TRUE(PlayerPrefs::HasKey("b"));
    PlayerPrefs::DeleteAll();
    EXPECT_FALSE(PlayerPrefs::HasKey("a") || PlayerPrefs::HasKey("b"));
}

TEST_F(PlayerPrefsTest, SyncWritesThemToTheirFile) {
    const std::string path = folder / "file";
    App::GetPreferences().Open(path);
    PlayerPrefs::SetFloat("float", 0.1f);
    PlayerPrefs::SetString("broken", "\xff\xc3 and more");
    PlayerPrefs::SetString("text", "\xC3\xA4");
    const std::string withZero("a\0b", 3);
    PlayerPrefs::SetString(withZero, withZero);
    PlayerPrefs::SetString("a", "other");
    PlayerPrefs::Sync();
    App::GetPreferences().Open(path);
    EXPECT_EQ(PlayerPrefs::GetString("broken", ""), "\xff\xc3 and more");
    EXPECT_EQ(PlayerPrefs::GetString(withZero, ""), withZero);
    EXPECT_EQ(PlayerPrefs::GetFloat("float", 0), 0.1f);
    EXPECT_EQ(PlayerPrefs::GetString("text", ""), "\xC3\xA4");

    App::GetPreferences().Open("/dev/null/file");
    PlayerPrefs::SetInt("int", 1);
    PlayerPrefs::Sync();
    EXPECT_EQ(TakeReports().size(), 1);
}

TEST_F(PlayerPrefsTest, AreInstalledForTheCore) {
    SetBoolPreference("asked", true);
    EXPECT_EQ(PlayerPrefs::GetString("asked", ""), "yes");
    EXPECT_TRUE(GetBoolPreference("asked", false));
}
