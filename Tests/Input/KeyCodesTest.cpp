/*
 * Checks that key codes and key names lead to each other. One test walks through all codes, one
 * takes samples from the groups of names, and one tries names that don't exist. Code 0 and the
 * empty name both mean that there is no key.
 */
#include "Runtime/Input/KeyCodes.h"
#include <gtest/gtest.h>

TEST(KeyCodes, NamesAndCodesLeadToEachOther) {
    int named = 0;
    // Starts one below the range and ends one above it, where the name has to be empty.
    for (int code = -1; code <= kKeyCodeCount; ++code)
        if (std::string_view name = NameForKeyCode(code); !name.empty()) {
            ++named;
            // Two codes with the same name would fail here, as the name can lead back to only one
            // of them.
            EXPECT_EQ(KeyCodeForName(name), code) << name;
        }
    // The 240 are the joystick buttons from 330 to 569: 12 groups of 20, for any joystick and for
    // joysticks 1 to 11.
    EXPECT_EQ(named, 238 + 240);
}

TEST(KeyCodes, EachRuleNamesItsKeys) {
    for (auto [code, name] : {std::pair(33, "!"),
                              {57, "9"},
                              {96, "`"},
                              {122, "z"},
                              {160, "world 0"},
                              {255, "world 95"},
                              {256, "[0]"},
                              {265, "[9]"},
                              {274, "down"},
                              {282, "f1"},
                              {296, "f15"},
                              {323, "mouse 0"},
                              {329, "mouse 6"},
                              {330, "joystick button 0"},
                              {350, "joystick 1 button 0"},
                              {569, "joystick 11 button 19"},
                              {0, ""},
                              {37, ""},
                              {65, ""},
                              {123, ""},
                              {297, ""}})
        EXPECT_EQ(NameForKeyCode(code), name) << code;
}

TEST(KeyCodes, UnknownNamesHaveNoCode) {
    // Case and spaces count, and the numbers lie just outside their ranges.
    for (const char* name : {"", "Space", " space", "A", "%", "mouse 7", "joystick 0 button 0", "joystick 12 button 0",
                             "joystick button 20", "zz"})
        EXPECT_EQ(KeyCodeForName(name), 0) << name;
}
