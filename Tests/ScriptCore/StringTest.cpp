/*
 * Compares the script string, its builder and its conversions with literal results. Source
 * literals are UTF-8, while lengths and indices count UTF-16 units, and null is a state apart from
 * empty; many expectations rest on one of these two rules. Bad indices and null arguments raise
 * script exceptions, but malformed text turns into replacement characters.
 */
#include "ScriptCore/Encoding.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/StringBuilder.h"
#include "ScriptCore/Unicode.h"
#include <gmock/gmock.h>

using namespace Script;

TEST(String, NullDiffersFromEmpty) {
    String none, empty = "", text = "Tür";
    EXPECT_TRUE(none == nullptr && empty != nullptr && none != empty && empty == "" && String(nullptr) == none);
    EXPECT_TRUE(String::IsNullOrEmpty(none) && String::IsNullOrEmpty(empty) && !String::IsNullOrEmpty(text));
    EXPECT_EQ("<" + text + none + ">", "<Tür>");
    // Null is not equal to empty, so this also shows that joining two nulls gives an empty string,
    // not null.
    EXPECT_EQ(none + none, "");
    EXPECT_THROW(none.Length(), NullReferenceException);
    EXPECT_THROW(text.IndexOf(none), ArgumentNullException);
    EXPECT_TRUE(none.View().empty() && none.Utf8().empty());
}

TEST(String, IndicesCountUtf16Units) {
    // One, one, one and two units: the emoji is a surrogate pair, so the length is 5 and index 3
    // holds its first half.
    String text = "aü€😀";
    EXPECT_EQ(text.Length(), 5);
    EXPECT_EQ(text[3], 0xD83D);
    EXPECT_EQ(text.Utf8(), "aü€😀");
    EXPECT_EQ(text.Substring(1, 2), "ü€");
    EXPECT_THROW(text[5], IndexOutOfRangeException);
    EXPECT_THROW(text[-1], IndexOutOfRangeException);
    EXPECT_THROW(text.Substring(6), ArgumentOutOfRangeException);
    EXPECT_THROW(text.Substring(3, 3), ArgumentOutOfRangeException);
}

TEST(String, BrokenTextBecomesReplacementCharacters) {
    // A cut-off prefix of a valid sequence becomes one replacement, as E2 82 does; bytes that
    // can't continue one are replaced singly, so ED A0 80 gives three.
    const std::pair<std::string_view, std::u16string_view> fromUtf8[] = {
        {"a\x80z", u"a\uFFFDz"},
        {"\xC3", u"\uFFFD"},
        {"\xC0\xAF", u"\uFFFD\uFFFD"},                     // overlong form
        {"\xE2\x82z", u"\uFFFDz"},                         // truncated sequence
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},           // lone surrogate
        {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"}, // above U+10FFFF
        {"\xF0\x9F\x98\x80", u"😀"},
        {{"a\0b", 3}, {u"a\0b", 3}},
    };
    for (auto& [utf8, utf16] : fromUtf8) EXPECT_EQ(ToUtf16(utf8), utf16);
    const char16_t halves[] = {u'a', 0xD83D, u'b', 0xDE00, 0xD83D};
    EXPECT_EQ(ToUtf8({halves, 5}), "a\uFFFDb\uFFFD\uFFFD");
}

TEST(String, Editing) {
    String text = "  one, two,,three ";
    EXPECT_EQ(text.Trim(), "one, two,,three");
    EXPECT_EQ(text.TrimStart() + "|" + text.TrimEnd(), "one, two,,three |  one, two,,three");
    EXPECT_EQ(String("//a/").TrimStart(u"/"), "a/");
    EXPECT_EQ(String("a.b.c").Replace(".", "::"), "a::b::c");
    // Matches don't overlap: the first two letters go and one is left. Null as the replacement
    // means empty.
    EXPECT_EQ(String("aaa").Replace("aa", nullptr), "a");
    EXPECT_THROW(text.Replace("", "x"), ArgumentException);
    EXPECT_EQ(String("abc").Insert(1, "--").Remove(4), "a--b");
    EXPECT_EQ(String("Ärger MIT ß").ToLower() + String("ñandú ß").ToUpper(), "ärger mit ßÑANDÚ ß");
    EXPECT_TRUE(text.Contains("two") && !text.Contains("four"));
    EXPECT_EQ(text.IndexOf(u','), 5);
    EXPECT_EQ(text.IndexOf(u',', 6), 10);
    EXPECT_EQ(text.LastIndexOf(","), 11);
    EXPECT_EQ(text.LastIndexOf(u'x'), -1);

    StringBuilder builder("b");
    builder.Append("c").Append(u'd').Insert(0, "a");
    builder[3] = u'D';
    EXPECT_EQ(builder.ToString(), "abcD");
    EXPECT_THROW(builder[4], IndexOutOfRangeException);
}

TEST(String, Split) {
    auto parts = [](const char* text, std::u16string_view separators, int most = INT32_MAX, bool dropEmpty = false) {
        return String::Join("|", String(text).Split(separators, most, dropEmpty));
    };
    EXPECT_EQ(parts("a,b,,c,", u","), "a|b||c|");
    EXPECT_EQ(parts("a,b,,c,", u",", INT32_MAX, true), "a|b|c");
    EXPECT_EQ(parts("key=a=b", u"=", 2), "key|a=b");
    // Dropped empty pieces don't count towards the limit of two, and the rest starts after the
    // doubled separator.
    EXPECT_EQ(parts("==key==a=b", u"=", 2, true), "key|a=b");
    EXPECT_EQ(parts("a=1&b=2", u"=&"), "a|1|b|2");
    // Without separators the text is split at whitespace.
    EXPECT_EQ(parts("one two\tthree", {}), "one|two|three");
    EXPECT_EQ(String("").Split(u",").Count(), 1);
    EXPECT_EQ(String("").Split(u",", INT32_MAX, true).Count(), 0);
}

TEST(String, FollowsTheRulesOfCollation) {
    Array<String> names{"Zoe", "ähre", "b", "walk_10", "Ahre", nullptr, "a", "walk_2", "A", ""};
    names.Sort();
    // The two leading spaces come from null and the empty string, which sort first in that order.
    // Case and accents only decide ties, and digits compare one by one, so 10 precedes 2.
    EXPECT_EQ(String::Join(" ", names), "  a A Ahre ähre b walk_10 walk_2 Zoe");
    EXPECT_EQ(names[0], nullptr);
    EXPECT_TRUE(String("ÄB").EqualsIgnoreCase("äb") && !String("a").EqualsIgnoreCase("ab"));
    EXPECT_TRUE(String("walk_1").StartsWith("walk_") && !String("Walk").StartsWith("walk") &&
                String("x").StartsWith(""));
    // The combining accent belongs to its e, so the pair matches the composed letter but not a
    // bare e.
    EXPECT_TRUE(String("e\u0301t").StartsWith("é") && !String("e\u0301t").StartsWith("e"));
    EXPECT_TRUE(String("name.png").EndsWith(".png"));
}

TEST(String, Encodings) {
    EXPECT_THAT(Encoding::UTF8.GetBytes("ü"), testing::ElementsAre(0xC3, 0xBC));
    EXPECT_THAT(Encoding::Unicode.GetBytes("aü"), testing::ElementsAre('a', 0, 0xFC, 0));
    EXPECT_THAT(Encoding::ASCII.GetBytes("aü"), testing::ElementsAre('a', '?'));
    for (auto* encoding : {&Encoding::UTF8, &Encoding::Unicode})
        EXPECT_EQ(encoding->GetString(encoding->GetBytes("aü😀")), "aü😀");
    EXPECT_EQ(Encoding::ASCII.GetString(Bytes{'a', 0xFC}), "a?");
    // The odd last byte is half a unit.
    EXPECT_EQ(Encoding::Unicode.GetString(Bytes{'a', 0, 'b'}), "a\uFFFD");
}
