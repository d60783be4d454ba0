/*
 * Reads and writes single pixels, blended pixels and rectangles of images held as plain bytes, and
 * checks both the values and the error reports. Results are colours in bytes or floats, whatever
 * the format in memory. Failed calls leave a report, which TakeReports hands over, so tests that
 * provoke one collect it before they go on. The last test fixes the order in which arguments are
 * checked, as the first failure decides the message.
 */
#include "Runtime/Images/ImagePixels.h"
#include "Tests/Support/Reports.h"
#include <cmath>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using Bytes = std::vector<uint8_t>;

// Compared word for word. BGRA32 and DXT appear just in the first text: they can be read but not
// written.
constexpr const char *kUnreadable =
                         "Unsupported texture format - needs to be ARGB32, RGBA32, BGRA32, RGB24, Alpha8 or DXT",
                     *kUnwritable = "Unsupported texture format - needs to be ARGB32, RGBA32, RGB24 or Alpha8";
constexpr ColorRGBA32 kWhite = {255, 255, 255, 255};
constexpr ColorRGBAf kWhiteFloats = {1, 1, 1, 1};

TEST(ImagePixels, ReadsOnePixel) {
    struct Case {
        TextureFormat format;
        Bytes data;
        ColorRGBA32 color;
    };
    // Short channels are filled up by repeating their high bits, so 31 of 5 bits becomes 248 | 7 =
    // 255, while 1 becomes 8. The bytes 0x34, 0x12 form 0x1234, whose digits times 17 give 17, 34,
    // 51 and 68.
    for (auto& [format, data, color] : std::initializer_list<Case>{{Alpha8, {7}, {255, 255, 255, 7}},
                                                                   {RGB24, {1, 2, 3}, {1, 2, 3, 255}},
                                                                   {RGBA32, {1, 2, 3, 4}, {1, 2, 3, 4}},
                                                                   {ARGB32, {4, 1, 2, 3}, {1, 2, 3, 4}},
                                                                   {BGRA32, {3, 2, 1, 4}, {1, 2, 3, 4}},
                                                                   {RGB565, {0xFF, 0xFF}, kWhite},
                                                                   {RGB565, {0x21, 0x08}, {8, 4, 8, 255}},
                                                                   {ARGB4444, {0xF0, 0xF0}, {0, 255, 0, 255}},
                                                                   {RGBA4444, {0x34, 0x12}, {17, 34, 51, 68}}})
        EXPECT_EQ(GetImagePixel(data.data(), 1, 1, format, true, 0, 0), color) << format;
    const uint8_t data[16] = {};
    for (TextureFormat format : {ARGBFloat, BGR24, LuminanceAlpha16, RGBAHalf, ETC2_RGB}) {
        // A format that can't be read gives white, together with exactly one report.
        EXPECT_EQ(GetImagePixel(data, 1, 1, format, true, 0, 0), kWhite);
        EXPECT_THAT(TakeReports(), ElementsAre(kUnreadable)) << format;
    }
}

TEST(ImagePixels, CoordinatesOutsideAreClampedOrRepeated) {
    const Bytes data = {0, 1, 2, 3, 10, 11, 12, 13};
    auto get = [&](bool clamp, int x, int y) { return int(GetImagePixel(data.data(), 4, 2, Alpha8, clamp, x, y).a); };
    EXPECT_EQ(get(true, -1, 0), 0);
    EXPECT_EQ(get(true, INT32_MAX, 9), 13);
    EXPECT_EQ(get(false, -1, 0), 3);
    // Repeating has to bring negative coordinates into range, which % alone doesn't: -3 % 2 is -1
    // in C++, yet row 1 is meant. INT32_MIN is a multiple of 4 and so means column 0.
    EXPECT_EQ(get(false, 4, -3), 10);
    EXPECT_EQ(get(false, INT32_MIN, INT32_MAX), 10);
    // An empty image gives white before any data is read or a coordinate is divided by the size 0.
    EXPECT_EQ(GetImagePixel(nullptr, 0, 0, Alpha8, false, 0, 0), kWhite);
}

TEST(ImagePixels, MixesFourPixels) {
    const Bytes data = {0, 100, 200, 40};
    auto get = [&](bool clamp, float u, float v) {
        return std::lround(GetImagePixelBilinear(data.data(), 2, 2, Alpha8, clamp, u, v).a * 255);
    };
    // Positions count from a pixel's corner: u * 2 = 1 is exactly the second pixel. At 0.25 in
    // both directions all four count equally: (0 + 100 + 200 + 40) / 4 = 85.
    EXPECT_EQ(get(true, 0, 0), 0);
    EXPECT_EQ(get(true, 0.5f, 0), 100);
    EXPECT_EQ(get(true, 0.25f, 0.25f), 85);
    // u * 2 = 1.5 lies between the second pixel and the one beyond the edge. That is the second
    // again when clamped, but the first when repeated, which gives (100 + 0) / 2 = 50.
    EXPECT_EQ(get(true, 0.75f, 0), 100);
    EXPECT_EQ(get(false, 0.75f, 0), 50) << "half way to the repeated image";
    EXPECT_EQ(get(false, -0.5f, 1), 100);
    // No value is expected here. The calls just have to cope with numbers that don't fit an
    // integer.
    for (float far : {1e30f, -INFINITY, NAN}) GetImagePixelBilinear(data.data(), 2, 2, Alpha8, false, far, far);

    // The blended read refuses RGB565, although GetImagePixel takes it.
    EXPECT_EQ(GetImagePixelBilinear(data.data(), 1, 1, RGB565, true, 0, 0), kWhiteFloats);
    EXPECT_THAT(TakeReports(), ElementsAre(kUnreadable));
}

/// Four blocks for 6x6 pixels: black, red, green and blue in even numbers, white in the odd ones.
static const Bytes kBlocks = [] {
    Bytes blocks;
    // The low byte of a colour comes first. The second colour is white, and 0x44 holds the weights
    // 0, 1, 0, 1 from the lowest pair up, which puts white in the odd columns of each row.
    for (int color : {0, 0xF800, 0x07E0, 0x001F})
        blocks.insert(blocks.end(), {uint8_t(color), uint8_t(color >> 8), 255, 255, 0x44, 0x44, 0x44, 0x44});
    return blocks;
}();

TEST(ImagePixels, ReadsBlocks) {
    auto get = [](int x, int y) { return GetImagePixel(kBlocks.data(), 6, 6, DXT1, true, x, y); };
    EXPECT_EQ(get(0, 0), (ColorRGBA32{0, 0, 0, 255}));
    EXPECT_EQ(get(4, 0), (ColorRGBA32{255, 0, 0, 255}));
    EXPECT_EQ(get(5, 0), kWhite);
    EXPECT_EQ(get(0, 5), (ColorRGBA32{0, 255, 0, 255}));
    EXPECT_EQ(get(4, 4), (ColorRGBA32{0, 0, 255, 255}));
    // 4.5 lies half way between the red pixel 4 and the white pixel 5.
    EXPECT_EQ(GetImagePixelBilinear(kBlocks.data(), 6, 6, DXT1, true, 4.5f / 6, 0), (ColorRGBAf{1, 0.5f, 0.5f, 1}));

    std::vector<ColorRGBAf> colors(6);
    // The rectangle starts at x = 2, y = 3 and crosses both borders between blocks, so it takes
    // pixels from all four.
    ASSERT_TRUE(GetImagePixelBlock(kBlocks.data(), 6, 6, DXT1, 2, 3, 3, 2, colors.data()));
    EXPECT_THAT(colors, ElementsAre(ColorRGBAf{0, 0, 0, 1}, kWhiteFloats, ColorRGBAf{1, 0, 0, 1},
                                    ColorRGBAf{0, 1, 0, 1}, kWhiteFloats, ColorRGBAf{0, 0, 1, 1}));
}

TEST(ImagePixels, ReadsAndWritesRectangles) {
    for (TextureFormat format : {RGB24, RGBA32, ARGB32, RGB565}) {
        Bytes data(size_t(GetRowBytes(12, format)));
        // Channels are all 0 or 1 and alpha is 1, so even RGB565 and the formats without alpha
        // give them back exactly.
        const std::vector<ColorRGBAf> colors = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, kWhiteFloats};
        ASSERT_TRUE(SetImagePixelBlock(data.data(), 4, 3, format, 2, 1, 2, 2, colors));
        std::vector<ColorRGBAf> read(4);
        ASSERT_TRUE(GetImagePixelBlock(data.data(), 4, 3, format, 2, 1, 2, 2, read.data()));
        EXPECT_EQ(read, colors) << format;
        // The pixel just left of the rectangle has to stay untouched.
        EXPECT_EQ(GetImagePixel(data.data(), 4, 3, format, true, 1, 1).r, 0);
    }
}

TEST(ImagePixels, WritesOnePixel) {
    // The bytes live on between the calls below, so each expectation also shows which bytes the
    // shorter formats leave alone.
    Bytes data(4);
    auto set = [&](TextureFormat format, const ColorRGBAf& color) {
        // The coordinates are repeated, not clamped, and both end at the only pixel.
        SetImagePixel({1, 1, 4, format, data.data()}, -5, 7, false, color);
        return data;
    };
    // Values are limited to 0 and 1, then rounded: 0.5 * 255 = 127.5 becomes 128.
    EXPECT_THAT(set(ARGB32, {1.2f, 0.5f, -1, 1}), ElementsAre(255, 255, 128, 0));
    // Red 128 >> 3 = 16, green 128 >> 2 = 32 and blue 31 form 0x841F, stored low byte first.
    EXPECT_THAT(set(RGB565, {0.5f, 0.5f, 2, 0}), ElementsAre(0x1F, 0x84, 128, 0));
    EXPECT_THAT(set(Alpha8, {0, 0, 0, 0.2f}), ElementsAre(51, 0x84, 128, 0));
    EXPECT_THAT(TakeReports(), IsEmpty());
    EXPECT_THAT(set(BGRA32, kWhiteFloats), ElementsAre(51, 0x84, 128, 0));
    EXPECT_THAT(TakeReports(), ElementsAre(kUnwritable));
}

TEST(ImagePixels, RefusesBadRectangles) {
    Bytes data(64, 5);
    std::vector<ColorRGBAf> colors(16);
    struct Case {
        TextureFormat format;
        RectInt rect;
        const char *reading, *writing;
    };
    // Reading checks the far ends before the near ones, so x = -1 with width 6 is reported as 5 >
    // 4. Writing compares the number of colours first: 100 * 100 exceeds 16, which hides the bad
    // position. INT32_MAX + 2 must not wrap round to a negative sum and pass.
    for (auto [format, rect, reading, writing] : std::initializer_list<Case>{
             {RGBA32, {0, 0, 0, 1}, "Width and height must be positive", "Width and height must be positive"},
             {RGBA32,
              {-1, 0, 2, 2},
              "Texture rectangle is out of bounds (-1 < 0)",
              "Texture rectangle is out of bounds"},
             {RGBA32,
              {-1, 0, 6, 1},
              "Texture rectangle is out of bounds (-1 + 6 > 4)",
              "Texture rectangle is out of bounds"},
             {RGBA32,
              {-1, 3, 1, 2},
              "Texture rectangle is out of bounds (3 + 2 > 4)",
              "Texture rectangle is out of bounds"},
             {RGBA32,
              {INT32_MAX, 0, 2, 1},
              "Texture rectangle is out of bounds (2147483647 + 2 > 4)",
              "Texture rectangle is out of bounds"},
             {RGBA32,
              {9, 9, 100, 100},
              "Texture rectangle is out of bounds (9 + 100 > 4)",
              "Array size must be at least width*height"},
             {ETC_RGB4, {0, 0, 1, 1}, kUnreadable, kUnwritable},
             {RGBA4444, {0, 0, 1, 1}, kUnreadable, kUnwritable}}) {
        EXPECT_FALSE(
            GetImagePixelBlock(data.data(), 4, 4, format, rect.x, rect.y, rect.width, rect.height, colors.data()));
        EXPECT_FALSE(SetImagePixelBlock(data.data(), 4, 4, format, rect.x, rect.y, rect.width, rect.height, colors));
        EXPECT_THAT(TakeReports(), ElementsAre(reading, writing));
    }
    // None of the refused writes may have changed a byte.
    EXPECT_THAT(data, testing::Each(5));
}
