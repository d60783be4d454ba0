/*
 * Checks that preferences go through the installed IPreferences object, and that a boolean is
 * stored as a word and read back from it.
 */
#include "Runtime/Core/Preferences.h"
#include <gtest/gtest.h>
#include <map>

TEST(Preferences, BooleansAreStoredAsWords) {
    SetBoolPreference("key", true); // ignored, since no preferences are installed
    EXPECT_FALSE(GetBoolPreference("key", false));
    EXPECT_TRUE(GetBoolPreference("key", true));

    struct : IPreferences {
        // The transparent comparison lets find take a string_view without building a string.
        std::map<std::string, std::string, std::less<>> texts;
        std::string GetString(std::string_view key, std::string_view otherwise) override {
            auto text = texts.find(key);
            return text == texts.end() ? std::string(otherwise) : text->second;
        }
        void SetString(std::string_view key, std::string_view value) override { texts[std::string(key)] = value; }
    } preferences;
    IPreferences::installed = &preferences;
    SetBoolPreference("key", true);
    EXPECT_EQ(GetStringPreference("key"), "yes");
    EXPECT_TRUE(GetBoolPreference("key", false));
    SetBoolPreference("key", false);
    EXPECT_FALSE(GetBoolPreference("key", true));
    // Words are matched with their case, so "Yes" is no boolean and the caller's default is
    // returned both times.
    SetStringPreference("key", "Yes");
    EXPECT_FALSE(GetBoolPreference("key", false));
    EXPECT_TRUE(GetBoolPreference("key", true));
}
