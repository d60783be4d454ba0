/*
 * Checks number conversions where a plain cast would be undefined or lose the meaning: values
 * beyond the target type, infinities and NaN, for integers, 8-bit colours and 16-bit floats.
 */
#include "Runtime/Math/Color.h"
#include "Runtime/Math/HalfConverter.h"
#include <gtest/gtest.h>

constexpr float kInfinity = std::numeric_limits<float>::infinity(), kNaN = std::numeric_limits<float>::quiet_NaN();

TEST(Conversions, FloatToIntStopsAtTheLimits) {
    EXPECT_EQ(FloatToInt(-1.9f), -1);
    // The largest float below 2^31, where neighbours are 128 apart. The next one, 2147483648, no
    // longer fits and begins the loop below.
    EXPECT_EQ(FloatToInt(2147483520.f), 2147483520);
    for (float huge : {2147483648.f, 1e30f, kInfinity}) {
        EXPECT_EQ(FloatToInt(huge), INT32_MAX);
        EXPECT_EQ(FloatToInt(-huge), INT32_MIN);
        EXPECT_EQ(FloatToInt<uint8_t>(huge), 255);
        EXPECT_EQ(FloatToInt<uint8_t>(-huge), 0);
    }
    EXPECT_EQ(FloatToInt<int64_t>(1e30), INT64_MAX);
    // This is a double because a float would round the number up to 2^32.
    EXPECT_EQ(FloatToInt<uint32_t>(4294967295.0), UINT32_MAX);
    EXPECT_EQ(FloatToInt<uint64_t>(-0.5), 0u);
    // The fraction is dropped first, so -128.7 still fits.
    EXPECT_EQ(FloatToInt<int8_t>(-128.7f), -128);
    EXPECT_EQ(FloatToInt(kNaN), 0);
    EXPECT_EQ(FloatToInt<uint8_t>(kNaN), 0);
}

TEST(Conversions, ColorsAreClampedAndRounded) {
    // 0.5 * 255 = 127.5 rounds up to 128, and 0.001 * 255 = 0.255 rounds down to 0.
    EXPECT_EQ(ColorRGBA32::FromColorRGBAf({-1, 0.5f, 2, 0.001f}), (ColorRGBA32{0, 128, 255, 0}));
    EXPECT_EQ(ColorRGBA32::FromColorRGBAf({kInfinity, -kInfinity, kNaN, 1}), (ColorRGBA32{255, 0, 0, 255}));
    for (int i = 0; i < 256; ++i) {
        ColorRGBA32 color{uint8_t(i), 0, 0, 0};
        EXPECT_EQ(ColorRGBA32::FromColorRGBAf(color.ToColorRGBAf()), color);
    }
}

TEST(Conversions, HalfFloatsAreTruncated) {
    // 65520 lies halfway between 65504, the largest finite half, and 65536. Rounding would make it
    // infinite, while truncation keeps 0x7bff. The smallest half is 2^-24, so 1e-8 becomes 0, and
    // 1.5 * 2^-15 is 768 of those steps, or 0x300.
    for (auto [value, half] : std::initializer_list<std::pair<float, int>>{{0, 0},
                                                                           {1, 0x3c00},
                                                                           {-2, 0xc000},
                                                                           {65504, 0x7bff},
                                                                           {65520, 0x7bff},
                                                                           {65536, 0x7c00},
                                                                           {1e-8f, 0},
                                                                           {0x1p-24f, 1},
                                                                           {0x1.8p-15f, 0x300},
                                                                           {-kInfinity, 0xfc00}})
        EXPECT_EQ(kHalfConverter.Convert(value), half) << value;
    // Without its sign bit, a half above 0x7c00 is NaN, and 0x7c00 itself is infinity.
    EXPECT_GT(kHalfConverter.Convert(kNaN) & 0x7fff, 0x7c00);
}
