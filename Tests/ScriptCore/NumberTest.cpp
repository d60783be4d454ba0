/*
 * Checks how numbers become text, how text becomes numbers, and how Format puts both into a
 * template. Tables pair each input with its exact expected text, so a new rule usually needs just
 * a new row. Reading is tested apart from writing, except for the round trip over many floats.
 */
#include "ScriptCore/Number.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/Format.h"
#include <cmath>
#include <gtest/gtest.h>

using namespace Script;

TEST(Number, ShortestTextThatReadsBackTheSame) {
    // The digits depend on the type: 0.1f needs just "0.1", while the double 0.1 + 0.2 needs 17
    // digits to read back the same. Large and small magnitudes switch to an exponent, and negative
    // zero loses its sign.
    const std::pair<String, const char*> cases[] = {
        {ToString(0.1f), "0.1"},
        {ToString(1 / 3.0f), "0.33333334"},
        {ToString(0.1 + 0.2), "0.30000000000000004"},
        {ToString(-2.5), "-2.5"},
        {ToString(100.0f), "100"},
        {ToString(16777216.0f), "16777216"},
        {ToString(1e7f), "1E+07"},
        {ToString(1e14), "100000000000000"},
        {ToString(1e16), "1E+16"},
        {ToString(0.0001), "0.0001"},
        {ToString(0.00001234), "1.234E-05"},
        {ToString(-0.0f), "0"},
        {ToString(NAN), "NaN"},
        {ToString(-INFINITY), "-Infinity"},
        {ToString(INT64_MIN), "-9223372036854775808"},
        {ToString(UINT64_MAX), "18446744073709551615"},
        {ToString(uint8_t(200)), "200"},
        {ToString(true), "True"},
    };
    for (auto& [text, expected] : cases) EXPECT_EQ(text.Utf8(), expected);
    // Walks the positive floats by bit pattern, from the smallest subnormal to just below
    // infinity, in strides that sample about 28,700 of them.
    for (uint32_t bits = 1; bits < 0x7F800000; bits += 0x12345) {
        float number = std::bit_cast<float>(bits);
        ASSERT_EQ(Parse<float>(ToString(number)), number);
    }
}

TEST(Number, Formats) {
    // Halves round away from zero, so 1.25 gives 1.3 and -0.5 gives -1, but a result of zero drops
    // its minus. D counts digits without the sign, hence -007. X shows negative numbers in two's
    // complement. In patterns, 0 forces a digit, # shows one if needed, and % multiplies by 100.
    const std::tuple<Value, const char*, const char*> cases[] = {
        {1.25f, "F1", "1.3"},
        {2.0f, "F1", "2.0"},
        {-0.04f, "F1", "0.0"},
        {0.5, "F0", "1"},
        {9.996, "F2", "10.00"},
        {1234567.891, "N2", "1,234,567.89"},
        {-1234, "N0", "-1,234"},
        {123, "N0", "123"},
        {0.256, "P0", "26 %"},
        {0.256f, "P1", "25.6 %"},
        {1234.5, "E2", "1.23E+003"},
        {0.0, "e1", "0.0e+000"},
        {1234.5678, "G6", "1234.57"},
        {1234567, "G3", "1.23E+06"},
        {7, "D3", "007"},
        {-7, "D3", "-007"},
        {255, "X", "FF"},
        {255, "x4", "00ff"},
        {-1, "X8", "FFFFFFFF"},
        {uint32_t(0xFF8040), "X6", "FF8040"},
        {3, "F2", "3.00"},
        {0.1f, "R", "0.1"},
        {1.5, "0.00", "1.50"},
        {1.5, "#.##", "1.5"},
        {1234567, "#,##0", "1,234,567"},
        {0.256, "0%", "26%"},
        {7, "000", "007"},
        {0, "0.0#", "0.0"},
        {-0.5, "0 m", "-1 m"},
        {12.3456, "+0.0#", "+12.35"},
    };
    for (auto& [number, format, expected] : cases) EXPECT_EQ(number.ToString(format).Utf8(), expected) << format;
    EXPECT_THROW(ToString(1.5, "D2"), FormatException);
    EXPECT_THROW(ToString(1, "Q"), FormatException);
}

TEST(Number, Reading) {
    int32_t integer = 7;
    float real = 7;
    EXPECT_TRUE(TryParse(" 42 ", integer) && integer == 42);
    EXPECT_TRUE(TryParse("-7", integer) && integer == -7);
    EXPECT_TRUE(TryParse("+7", integer) && integer == 7);
    for (const char* text : {"", " ", "4.5", "0x10", "1,000", "4 2", "99999999999", "+-1", "a"})
        EXPECT_FALSE(TryParse(text, integer)) << text;
    EXPECT_FALSE(TryParse(nullptr, integer));
    // Still 7 from "+7": a failed TryParse, even one that overflows, leaves its target alone.
    EXPECT_EQ(integer, 7);
    // Reals accept group commas, which integers refuse above: 1234.5 times 10 is 12345.
    EXPECT_TRUE(TryParse("1,234.5e1", real) && real == 12345);
    EXPECT_TRUE(TryParse(".5", real) && real == 0.5f);
    // Out of range is no failure for reals: too large becomes infinity and too small becomes 0.
    EXPECT_TRUE(TryParse("1e50", real) && std::isinf(real));
    EXPECT_TRUE(TryParse("1e-50", real) && real == 0);
    EXPECT_FALSE(TryParse("1.2.3", real));
    EXPECT_THROW(Parse<int32_t>("four"), FormatException);
    EXPECT_THROW(Parse<int32_t>("3000000000"), OverflowException);
}

TEST(Format, FillsNumberedPlaces) {
    // Doubled braces stand for one, so {{{2}}} is a brace, place 2 and a brace: {3}.
    EXPECT_EQ(Format("{0} of {1:F1}, {{{2}}} {0}", "name", 2.25f, 3).Utf8(), "name of 2.3, {3} name");
    // A positive width pads on the left and a negative one on the right, after the format has been
    // applied.
    EXPECT_EQ(Format("[{0,5}][{0,-5:X2}]", 10).Utf8(), "[   10][0A   ]");
    EXPECT_EQ(Format("{0}{1}", nullptr, true).Utf8(), "True");
    EXPECT_EQ(Format("nothing").Utf8(), "nothing");
    // One argument is passed, so {1} is broken too, as it names a second.
    for (const char* broken :
         {"{0", "0}", "{}", "{x}", "{1}", "{0,}x{", "{0 }", "{-1}", "{99999999999999999999}", "{0,99999999999}"})
        EXPECT_THROW(Format(broken, 1), FormatException) << broken;
    EXPECT_THROW(Format(nullptr, 1), ArgumentNullException);
}
