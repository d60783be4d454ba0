/*
 * Checks the text functions for comparison, number parsing, hexadecimal, formatting, replacement
 * and Unicode conversion. Tables of cases hold the edge conditions, such as malformed, truncated
 * and overlong input.
 */
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Core/Text/CopyBuffer.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Core/Text/Hexadecimal.h"
#include "Runtime/Core/Text/Numbers.h"
#include "Runtime/Core/Text/Replace.h"
#include "Runtime/Core/Text/Unicode.h"
#include <gtest/gtest.h>

TEST(Text, ComparesWithoutCase) {
    EXPECT_EQ(StrICmp("ABC", "abc"), 0);
    // These two differ by 0x20, just like the two cases of a letter, but are not letters.
    EXPECT_NE(StrICmp("[", "{"), 0);
    EXPECT_EQ(StrICmp("aB", "aC"), -1);
    // The shorter text ends here, so the result is 'b' minus the zero terminator.
    EXPECT_EQ(StrICmp("ab", "a"), 'b');
    EXPECT_LT(StrCmp("\xC3", "a"), 0) << "bytes are signed";
    EXPECT_NE(StrCmp("A", "a"), 0);
    EXPECT_EQ(ToLower("\xC3\x84 AZ[@"), "\xC3\x84 az[@");
}

TEST(Text, ReadsNumbers) {
    struct Case {
        const char* text;
        float value;
        size_t length;
    };
    // The length counts the characters used. A lone sign or point is used up although the value is
    // 0, a leading space stops at once, and exponents are not read: "1e5" gives 1.
    for (Case c : {Case{"-12.5x", -12.5f, 5},
                   {".", 0, 1},
                   {"+", 0, 1},
                   {"", 0, 0},
                   {" 1", 0, 0},
                   {"1e5", 1, 1},
                   {"0.125", 0.125f, 5},
                   {"3.4.5", 3.4f, 3}}) {
        // Starts at a value no case expects, so a length that is never written shows up.
        size_t length = 99;
        EXPECT_FLOAT_EQ(SimpleStringToFloat(c.text, &length), c.value) << c.text;
        EXPECT_EQ(length, c.length) << c.text;
    }
    EXPECT_EQ(StringToInt(" -42 apples"), -42);
    // A number too large for an int is held at the maximum.
    EXPECT_EQ(StringToInt("99999999999"), 2147483647);
}

TEST(Text, LaterVersionsAreLargerNumbers) {
    struct Case {
        const char* text;
        uint32_t number;
    };
    // Decimal digits become hexadecimal ones: two for the first number, one each for the next two,
    // one for the letter and three for the last. So "4.6.7f1" gives 04, 6, 7, 8, 001. The letters
    // b, f and p give 6, 8 and A, which sorts the releases in that order, and a missing letter
    // counts as f.
    for (Case c : {Case{"4.6.7f1", 0x04678001},
                   {"4.6.7", 0x04678000},
                   {"5.0.0b12", 0x05006012},
                   {"4.6.7P2", 0x0467A002},
                   {"10.2.3f123", 0x10238123},
                   {"10.2.3f1234", 0x10238123},
                   {"19.1.0f1", 0x01000000}, // the 9 is read as the release letter
                   {"4.", 0x04008000},
                   {"", 0}})
        EXPECT_EQ(VersionStringToNumber(c.text), c.number) << c.text;
}

TEST(Text, Hexadecimal) {
    uint8_t bytes[3] = {};
    HexStringToBytes("aF09", 3, bytes);
    EXPECT_EQ(bytes[0], 0xAF);
    EXPECT_EQ(bytes[1], 0x09);
    EXPECT_EQ(bytes[2], 0) << "the text is shorter";
    EXPECT_EQ(BytesToHexString(bytes, 2), "af09");
}

TEST(Text, FormatsAndReplaces) {
    EXPECT_EQ(FormatString("%s::%i", "a", 3), "a::3");
    // Longer results are cut off at 10239 characters.
    EXPECT_EQ(FormatString("%20000s", "").size(), 10239u);
    std::string text = "aXbXc";
    // The search starts at offset 2 and so skips the X at 1. Inserted text is not searched again,
    // or the replacement would never end.
    ReplaceAll(text, "X", "XX", 2);
    EXPECT_EQ(text, "aXbXXc");
    ReplaceAll(text, "", "Y");
    EXPECT_EQ(text, "aXbXXc");
    SetSystemCopyBuffer("copied");
    EXPECT_EQ(GetSystemCopyBuffer(), "copied");
}

TEST(Text, ConvertsOnlyWellFormedUnicode) {
    std::u16string utf16;
    std::string utf8;
    for (const char* text : {"", "a", "h\xC3\xA9", "\xE2\x82\xAC", "\xF0\x9F\x98\x80!"}) {
        EXPECT_TRUE(ConvertUTF8ToUTF16(text, utf16));
        EXPECT_TRUE(ConvertUTF16ToUTF8(utf16, utf8));
        EXPECT_EQ(utf8, text);
    }
    // The character lies above U+FFFF, so UTF-16 needs a surrogate pair for it.
    EXPECT_EQ(utf16, u"\xD83D\xDE00!");
    // A missing continuation byte, a truncated character, an overlong form, a surrogate, a code point above U+10FFFF.
    for (const char* text : {"a\xC3(", "\xF0\x9F\x98", "\xC0\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80"}) {
        EXPECT_FALSE(ConvertUTF8ToUTF16(text, utf16)) << text;
        // A failure leaves nothing behind, not even the valid "a" at the start of the first case.
        EXPECT_TRUE(utf16.empty());
    }
    // A high surrogate at the end lacks its second half.
    EXPECT_FALSE(ConvertUTF16ToUTF8(u"a\xD83D", utf8));
    EXPECT_TRUE(utf8.empty());
}
