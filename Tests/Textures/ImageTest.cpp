/*
 * Covers image views and buffers: clipping, reuse of memory, conversion, scaling, mip maps, edge
 * padding, half floats and the copying of compressed blocks. MakeImage fills a buffer from
 * numbers, Reformat converts a copy, and GetPixels returns the pixels as numbers again. Views
 * share the memory they are given, while an ImageBuffer may replace its own when its size or
 * format changes. Tests that provoke an error collect its report with TakeReports.
 */
#include "Runtime/Images/Image.h"
#include "Runtime/Images/HalfFloat.h"
#include "Runtime/Images/ImageBlocks.h"
#include "Tests/Support/Reports.h"
#include <cmath>
#include <cstring>
#include <gmock/gmock.h>
#include <limits>
#include <numeric>

using testing::Each;
using testing::ElementsAre;

namespace {
// Rows are copied one by one, so bytes between them are left out. A row has to hold at least one T
// and a whole number of them, since the copy starts that many values before the end of the vector.
template <class T> std::vector<T> GetPixels(const ImageView& image) {
    std::vector<T> pixels;
    size_t rowSize = size_t(image.width * GetBytesPerPixel(image.format));
    for (int y = 0; y < image.height; ++y) {
        pixels.resize(pixels.size() + rowSize / sizeof(T));
        memcpy(&pixels.back() + 1 - rowSize / sizeof(T), image.GetPixel(0, y), rowSize);
    }
    return pixels;
}

template <class T> ImageBuffer MakeImage(int width, int height, TextureFormat format, std::vector<T> pixels) {
    ImageBuffer image(width, height, format);
    // The numbers have to fill all rows including any padding, because they are copied in one
    // piece.
    EXPECT_EQ(pixels.size() * sizeof(T), size_t(image.rowBytes * height));
    memcpy(image.pixels, pixels.data(), pixels.size() * sizeof(T));
    return image;
}

template <class T>
std::vector<T> Reformat(ImageBuffer image, int width, int height, TextureFormat format, BlitMode mode) {
    image.ReformatImage(width, height, format, mode);
    return GetPixels<T>(image);
}
} // namespace

TEST(Image, ViewsOfUnreadableFormatsHaveNoPixels) {
    uint8_t data[64] = {};
    for (auto [width, format] : {std::pair(4, DXT5), {4, LuminanceAlpha16}, {0, RGBA32}, {-1, RGBA32}}) {
        ImageView view(width, 4, 16, format, data);
        EXPECT_EQ(view.pixels, nullptr);
        // An empty view has to be harmless as destination, as source and when flipped. The zeros
        // checked at the end show that nothing was written.
        ImageView(4, 4, 16, RGBA32, data).BlitImage(view);
        view.BlitImage({4, 4, 16, RGBA32, data}, kBlitBilinear);
        view.FlipVertically();
    }
    EXPECT_THAT(data, Each(0));
}

TEST(Image, SubImagesAreClipped) {
    uint8_t data[64] = {};
    ImageView image(8, 8, 8, Alpha8, data);
    struct Case {
        RectInt asked, given;
    };
    // The corner is moved inside first, and the size is then cut to what remains. So x = -5 with
    // width 10 gives 8 columns from 0, not the 5 that overlap. A negative size becomes 0, and a
    // part without area has no pixels.
    for (auto [asked, given] : std::initializer_list<Case>{{{-5, 2, 10, 100}, {0, 2, 8, 6}},
                                                           {{3, 4, 2, 2}, {3, 4, 2, 2}},
                                                           {{9, 0, 4, 4}, {8, 0, 0, 4}},
                                                           {{1, 1, INT32_MAX, -3}, {1, 1, 7, 0}}}) {
        ImageView part = image.GetSubImage(asked.x, asked.y, asked.width, asked.height);
        EXPECT_EQ(part.width, given.width);
        EXPECT_EQ(part.height, given.height);
        EXPECT_EQ(part.pixels, given.width && given.height ? image.GetPixel(given.x, given.y) : nullptr);
    }
    EXPECT_EQ(ImageView(8, 8, 8, DXT1, data).GetSubImage(0, 0, 4, 4).width, 0);
}

TEST(Image, BuffersKeepTheirMemoryWhileItSuffices) {
    ImageBuffer image(4, 4, RGBA32);
    uint8_t* pixels = image.pixels;
    ASSERT_EQ(size_t(pixels) % 16, 0u);
    image.SetSize(2, 2, RGBA32);
    EXPECT_EQ(image.pixels, pixels);
    EXPECT_EQ(image.rowBytes, 8);
    // A compressed format has no pixels to point to, but the memory is kept: the next call gets
    // the same address back.
    image.SetSize(4, 4, DXT1);
    EXPECT_EQ(image.pixels, nullptr);
    image.SetSize(4, 4, RGB565);
    EXPECT_EQ(image.pixels, pixels);
    image.SetSize(8, 8, RGBA32);
    memset(image.pixels, 1, 256); // a sanitizer checks the buffer's size here
    // The 16 bytes of the smaller image have to be writable after this call too.
    image.SetSize(2, 2, RGBA32, true);
    memset(image.pixels, 1, 16);

    // 40000 * 40000 * 4 is 6.4 billion bytes, more than 32 bits can count. The buffer ends up
    // without pixels and with one report.
    image.SetSize(40000, 40000, RGBA32);
    EXPECT_EQ(image.pixels, nullptr);
    EXPECT_EQ(TakeReports().size(), 1u) << "no memory";
}

TEST(Image, ReformatsItself) {
    ImageBuffer image = MakeImage<uint8_t>(2, 1, RGB24, {1, 2, 3, 4, 5, 6});
    uint8_t* pixels = image.pixels;
    // Nothing changes, so the buffer must not move.
    image.ReformatImage(2, 1, RGB24);
    EXPECT_EQ(image.pixels, pixels);
    // The added third pixel is filled with zeros, alpha included, while the converted ones become
    // opaque.
    image.ReformatImage(3, 1, ARGB32);
    EXPECT_THAT(GetPixels<uint8_t>(image), ElementsAre(255, 1, 2, 3, 255, 4, 5, 6, 0, 0, 0, 0));
    // The source is a part of the very buffer that is reformatted, so its pixels have to be read
    // before their memory is reused or freed.
    image.ReformatFrom(image.GetSubImage(1, 0, 1, 1), 2, 2, Alpha8, kBlitNearest);
    EXPECT_THAT(GetPixels<uint8_t>(image), Each(255));
}

TEST(Image, MipMapsAverageFourPixels) {
    // The array holds all levels one after the other: 8 pixels, then 2, then 1. 10, 20, 12 and 20
    // average 15.5, which is cut to 15, and the last level is made from the one before: (15 + 36)
    // / 2 = 25.
    std::vector<uint8_t> flat = {10, 20, 30, 41, 12, 20, 30, 44, 0, 0, 0};
    CreateMipMaps(flat.data(), 4, 2, 1, Alpha8);
    EXPECT_THAT(std::vector(flat.begin() + 8, flat.end()), ElementsAre(15, 36, 25));

    std::vector<uint8_t> high = {1, 3, 5, 7, 0, 0, 0}; // one pixel wide
    CreateMipMaps(high.data(), 1, 4, 1, Alpha8);
    EXPECT_THAT(std::vector(high.begin() + 4, high.end()), ElementsAre(2, 6, 4));
}

TEST(Image, MipMapsOfVolumesAverageChannels) {
    // Three slices of 2x1 pixels; the last one has no partner.
    std::vector<uint16_t> words = {0x0F00, 0x0F00, 0x0010, 0x0010, 0xFFFF, 0xFFFF, 0};
    // The third slice is dropped, or its 0xFFFF would brighten the result. Red is (15 + 15 + 0 +
    // 0) / 4 = 7, and green (1 + 1) / 4 is cut to 0 instead of spilling into blue.
    CreateMipMaps(reinterpret_cast<uint8_t*>(words.data()), 2, 1, 3, ARGB4444);
    EXPECT_EQ(words.back(), 0x0700) << "no bit of one channel ends up in another";

    std::vector<float> floats = {1, 2, 3, 4, 3, 4, 5, -4, 0, 0, 0, 0};
    CreateMipMaps(reinterpret_cast<uint8_t*>(floats.data()), 1, 1, 2, ARGBFloat);
    EXPECT_THAT(std::vector(floats.begin() + 8, floats.end()), ElementsAre(2, 3, 4, 0));

    std::vector<uint8_t> bytes(4 * 4 * 4 + 2 * 2 * 2 + 1);
    std::iota(bytes.begin(), bytes.begin() + 64, 0);
    CreateMipMaps(bytes.data(), 4, 4, 4, Alpha8);
    // Each value averages a cube of eight: 0, 1, 4, 5, 16, 17, 20 and 21 sum to 84, and 84 / 8 is
    // cut to 10.
    EXPECT_THAT(std::vector(bytes.begin() + 64, bytes.end()), ElementsAre(10, 12, 18, 20, 42, 44, 50, 52, 31));
}

TEST(Image, EdgesArePadded) {
    ImageBuffer image = MakeImage<uint8_t>(4, 3, Alpha8, {1, 2, 0, 0, 3, 4, 0, 0, 0, 0, 0, 0});
    PadImageEdges(image, 4, 3);
    EXPECT_THAT(GetPixels<uint8_t>(image), ElementsAre(1, 2, 0, 0, 3, 4, 0, 0, 0, 0, 0, 0));
    // Only the first 2x2 pixels count as content. Their last column is repeated to the right and
    // their last row downwards, so the corner gets 4.
    PadImageEdges(image, 2, 2);
    EXPECT_THAT(GetPixels<uint8_t>(image), ElementsAre(1, 2, 2, 2, 3, 4, 4, 4, 3, 4, 4, 4));
}

TEST(Image, HalvesAreRoundedUp) {
    // Each of the 65536 halves, apart from those that aren't numbers, has to survive the way to
    // float and back unchanged, signed zeros included.
    for (int i = 0; i < 0x10000; ++i) {
        float value = HalfToFloat(uint16_t(i));
        EXPECT_TRUE(std::isnan(value) || FloatToHalf(value) == i) << i;
    }
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    // A value exactly between two halves goes to the larger magnitude: above 1 the step is 2^-10,
    // so 1 + 2^-11 becomes 0x3C01. 65520 lies half way from the largest half, 65504, to 65536 and
    // becomes infinity. The last case rounds up from the subnormal numbers into the first normal
    // one, 0x400.
    for (auto [value, half] : std::initializer_list<std::pair<float, int>>{{1 + 0x1p-11f, 0x3C01},
                                                                           {1 + 0x0.FFEp-11f, 0x3C00},
                                                                           {-65519, 0xFBFF},
                                                                           {65520, 0x7C00},
                                                                           {1e30f, 0x7C00},
                                                                           {-kInfinity, 0xFC00},
                                                                           {0x1p-25f, 1},
                                                                           {0x0.FFFp-25f, 0},
                                                                           {-1e-30f, 0x8000},
                                                                           {0x1.FFFp-15f, 0x400}})
        EXPECT_EQ(FloatToHalf(value), half) << value;
    EXPECT_TRUE(std::isnan(HalfToFloat(FloatToHalf(std::nanf("")))));
}

TEST(Image, ConvertsBetweenFloatsAndBytes) {
    EXPECT_THAT(Reformat<float>(MakeImage<uint8_t>(1, 1, RGBA32, {255, 0, 128, 1}), 1, 1, ARGBFloat, kBlitCopy),
                ElementsAre(1 / 255.f, 1, 0, 128 / 255.f));
    // The floats are alpha, red, green and blue, the bytes red first. Values beyond the range are
    // limited, and one that isn't a number becomes 0.
    EXPECT_THAT(Reformat<uint8_t>(MakeImage<float>(1, 1, ARGBFloat, {0.5f, 1.5f, -0.2f, std::nanf("")}), 1, 1, RGBA32,
                                  kBlitCopy),
                ElementsAre(255, 0, 0, 128));
    // Red 31 is shifted to 248, not stretched to 255, and the missing alpha becomes 1, which is
    // 0x3C00 as a half.
    EXPECT_THAT(Reformat<uint16_t>(MakeImage<uint16_t>(1, 1, RGB565, {0xF800}), 1, 1, RGBAHalf, kBlitCopy),
                ElementsAre(FloatToHalf(248 / 255.f), 0, 0, 0x3C00));
    EXPECT_THAT(Reformat<float>(MakeImage<uint16_t>(1, 1, ARGB4444, {0xF0F0}), 1, 1, ARGBFloat, kBlitCopy),
                ElementsAre(1, 0, 240 / 255.f, 0))
        << "opaque stays opaque";
    EXPECT_THAT(Reformat<uint16_t>(MakeImage<float>(1, 1, ARGBFloat, {4, 1, 2, 3}), 1, 1, RGBAHalf, kBlitCopy),
                ElementsAre(0x3C00, 0x4000, 0x4200, 0x4400));
}

TEST(Image, FloatsAreScaledAsFloats) {
    std::vector<uint8_t> bytes;
    for (int i = 0; i < 16; ++i) bytes.insert(bytes.end(), {uint8_t(i), 0, 0, 255});
    std::vector<float> small = Reformat<float>(MakeImage(4, 4, RGBA32, bytes), 2, 2, ARGBFloat, kBlitBilinear);
    // Red sits at index 1, behind alpha. The first average, of 0, 1, 4 and 5, is 2.5; going
    // through bytes would lose the fraction.
    for (size_t i = 0; i < 4; ++i) EXPECT_NEAR(small[i * 4 + 1] * 255, (std::array{2.5, 4.5, 10.5, 12.5}[i]), 1e-5);

    std::vector<float> corners = {1, 0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0, 0};
    std::vector<uint8_t> large = Reformat<uint8_t>(MakeImage(2, 2, ARGBFloat, corners), 4, 4, BGRA32, kBlitNearest);
    EXPECT_THAT((std::array{large[0], large[12], large[48], large[60]}), ElementsAre(0, 255, 255, 0));
    // Floats are blended even though the nearest pixel was asked for: the second of four pixels
    // lies a third of the way from 0 to 255.
    EXPECT_EQ(large[4], 85);
}

TEST(Image, HalvesCannotBeScaled) {
    constexpr const char *kOnlyFloats = "Bilinear floating-point blitter is only supported for RGBA float formats",
                         *kDifferent = "Bilinear floating-point blitter is not supported for different pixel formats";
    // With a half on either side scaling is refused, and the partner decides the message:
    // ARGBFloat counts as a different format, while bytes or another half give the first text.
    for (auto [from, to, error] : {std::tuple(RGBAHalf, RGBAHalf, kOnlyFloats),
                                   {RGBAHalf, ARGBFloat, kDifferent},
                                   {ARGBFloat, RGBAHalf, kDifferent},
                                   {RGBA32, RGBAHalf, kOnlyFloats},
                                   {RGBAHalf, RGBA32, kOnlyFloats}}) {
        ImageBuffer source(2, 2, from), destination(1, 1, to);
        memset(destination.pixels, 7, size_t(destination.rowBytes));
        destination.BlitImage(source, kBlitBilinear);
        EXPECT_THAT(TakeReports(), ElementsAre(error));
        // The filling of 7 has to survive, so a refused blit writes nothing.
        EXPECT_THAT(GetPixels<uint8_t>(destination), Each(7));
    }
}

TEST(Image, CompressedBlocksAreCopiedUndecoded) {
    std::vector<uint8_t> source(2 * 8), larger(3 * 2 * 8, 9); // 5x2 pixels into 9x8
    std::iota(source.begin(), source.end(), 0);
    std::vector<uint8_t> expected(larger);
    std::copy(source.begin(), source.end(), expected.begin());
    // The source is one row of two blocks, the destination two rows of three. Just the first 16
    // bytes change, and the last argument decides whether the remaining blocks are kept or
    // cleared.
    CopyCompressedImageBlocks(DXT1, source.data(), 5, 2, larger.data(), 9, 8, false);
    EXPECT_EQ(larger, expected);
    CopyCompressedImageBlocks(DXT1, source.data(), 5, 2, larger.data(), 9, 8, true);
    std::fill(expected.begin() + 16, expected.end(), 0);
    EXPECT_EQ(larger, expected);

    std::vector<uint8_t> opaque(2 * 2 * 16, 9); // 4x5 pixels into 8x8
    // The result points behind the blocks that were read: 4x5 pixels are two blocks of 8 bytes.
    EXPECT_EQ(ConvertDXT1BlocksToDXT5(source.data(), 4, 5, opaque.data(), 8), source.data() + 16);
    // The destination is two blocks wide, 32 bytes a row, and its right column keeps the 9. In the
    // left one, 8 bytes of 255 for opaque alpha precede the copied colours: byte 42 is in the
    // second row and holds source byte 8 + 2 = 10.
    for (size_t i = 0; i < 64; ++i) EXPECT_EQ(opaque[i], i % 32 >= 16 ? 9 : i % 16 < 8 ? 255 : i / 32 * 8 + i % 8) << i;
}
