/*
 * Checks blits between surfaces of different pixel layouts and sizes, and flips in place. Tests
 * build an Image from pixel numbers, hand its BlitSurface to the blitter and read the result back
 * as numbers; Convert and Scale wrap that round trip for one pixel and one row. Random pictures
 * are compared with ConvertPlainly or with averages worked out in the test, so a change of
 * rounding in the blitter has to be matched there.
 */
#include "Runtime/Images/Blit/PixelBlit.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <functional>
#include <gmock/gmock.h>
#include <random>

using namespace DeviceLayouts;
using testing::ElementsAre;

namespace {
constexpr PixelLayout kGrey = {.bytesPerPixel = 1, .blue = 0xFF, .isGrey = true};
constexpr PixelLayout kGreyAlpha = {.bytesPerPixel = 2, .blue = 0xFF, .alpha = 0xFF00, .isGrey = true};

// Copies bytesPerPixel bytes into a zeroed number, so the bytes above a short pixel read as 0. The
// expected numbers in the tests rely on a little-endian machine, where the first byte is the
// lowest.
uint32_t ReadPixel(const uint8_t* from, const PixelLayout& layout) {
    uint32_t pixel = 0;
    memcpy(&pixel, from, size_t(layout.bytesPerPixel));
    return pixel;
}

/// An image whose pixels are set as numbers. Guard bytes around them detect writes out of bounds.
struct Image {
    int width, height;
    PixelLayout layout;
    std::vector<uint8_t> bytes;

    // The pixels start at byte 16, with 16 guard bytes on either side. Pixels that aren't listed
    // keep the guard value 0xA5, so a destination isn't zero unless a test says so.
    Image(int width, int height, const PixelLayout& layout, std::initializer_list<uint32_t> pixels = {})
        : width(width),
          height(height),
          layout(layout),
          bytes(size_t(width * height * layout.bytesPerPixel) + 32, 0xA5) {
        uint8_t* to = &bytes[16];
        for (uint32_t pixel : pixels) {
            memcpy(to, &pixel, size_t(layout.bytesPerPixel));
            to += layout.bytesPerPixel;
        }
    }
    ~Image() {
        for (size_t i = 0; i < 16; ++i) {
            EXPECT_EQ(bytes[i], 0xA5);
            EXPECT_EQ(bytes[bytes.size() - 16 + i], 0xA5);
        }
    }
    // Rows are packed without padding. The surface points into bytes, so the image has to outlive
    // it.
    BlitSurface GetSurface() { return {width, height, width * layout.bytesPerPixel, layout, &bytes[16]}; }
    std::vector<uint32_t> GetPixels() {
        std::vector<uint32_t> pixels;
        for (int i = 0; i < width * height; ++i)
            pixels.push_back(ReadPixel(&bytes[16] + i * layout.bytesPerPixel, layout));
        return pixels;
    }
};

uint32_t Convert(uint32_t pixel, const PixelLayout& from, const PixelLayout& to) {
    Image source(1, 1, from, {pixel}), destination(1, 1, to);
    Blit(destination.GetSurface(), source.GetSurface(), kBlitCopy);
    return destination.GetPixels()[0];
}

std::vector<uint32_t> Scale(const PixelLayout& layout, BlitMode mode, int width, std::initializer_list<uint32_t> row) {
    Image source(int(row.size()), 1, layout, row), destination(width, 1, layout);
    Blit(destination.GetSurface(), source.GetSurface(), mode);
    return destination.GetPixels();
}

/// Reference conversion: one channel at a time, in plain arithmetic.
uint32_t ConvertPlainly(uint32_t pixel, const PixelLayout& from, const PixelLayout& to) {
    // A source without alpha counts as opaque: all alpha bits of the destination are set here, and
    // the last move returns early because its source mask is 0.
    uint32_t converted = from.alpha ? 0 : to.alpha;
    // Between two device layouts a short alpha is stretched to the full range, so 4 bits of 0xF
    // become 15 * 255 / 15 = 255. Otherwise it is shifted like a colour, and 0xF becomes 0xF0.
    bool repeatAlpha = IsDeviceLayout(from) && IsDeviceLayout(to);
    auto move = [&](uint32_t source, uint32_t destination) {
        if (!source || !destination) return;
        int bits = std::popcount(source), wanted = std::popcount(destination);
        uint32_t value = (pixel & source) >> std::countr_zero(source);
        if (wanted <= bits)
            value >>= bits - wanted;
        else if (destination == to.alpha && repeatAlpha)
            value = value * ((1u << wanted) - 1) / ((1u << bits) - 1);
        else
            value <<= wanted - bits;
        converted |= value << std::countr_zero(destination);
    };
    // A grey layout holds its value under the blue mask, which therefore feeds all three colours.
    move(from.isGrey ? from.blue : from.red, to.red);
    move(from.isGrey ? from.blue : from.green, to.green);
    move(from.blue, to.blue);
    move(from.alpha, to.alpha);
    return converted;
}
} // namespace

TEST(Blit, ConversionsKeepTheHighBits) {
    const PixelLayout &rgba = GetPixelLayout(RGBA32), &rgb = GetPixelLayout(RGB24);
    // Red 0xFF keeps 31, green 0x80 keeps 32 and blue 0x01 loses its only bit: 31 << 11 | 32 << 5
    // = 0xFC00.
    EXPECT_EQ(Convert(0xFF0180FF, rgba, R5G6B5), 0xFC00u);
    EXPECT_EQ(Convert(0xFFFF, R5G6B5, rgba), 0xFFF8FCF8u);
    EXPECT_EQ(Convert(0xF123, A4R4G4B4, rgba), 0xF0302010u);
    EXPECT_EQ(Convert(0xF123, A4R4G4B4, A8R8G8B8), 0xFF102030u) << "alpha is repeated between device layouts";
    EXPECT_EQ(Convert(0x8000, A1R5G5B5, A4R4G4B4), 0xF000u);
    // Alpha 7 of 15 lacks the high bit and becomes 0. Each colour 0xF is shifted to 30, not
    // stretched to 31, which gives 0x7BDE.
    EXPECT_EQ(Convert(0x7FFF, A4R4G4B4, A1R5G5B5), 0x7BDEu);
    EXPECT_EQ(Convert(0x7B, GetPixelLayout(Alpha8), rgba), 0x7B000000u);
    EXPECT_EQ(Convert(0x123456, rgb, GetPixelLayout(Alpha8)), 0xFFu);
}

TEST(Blit, GreyMixesTheColors) {
    // White comes to 254, not 255, because the mix rounds down. Pure red gives 76, and alpha
    // passes through unmixed.
    EXPECT_EQ(Convert(0xFFFFFF, R8G8B8, kGrey), 254u);
    EXPECT_EQ(Convert(0x80FF0000, A8R8G8B8, kGreyAlpha), 0x8000u + 76);
    EXPECT_EQ(Convert(0x40, kGrey, A8R8G8B8), 0xFF404040u);
}

TEST(Blit, ConvertsBetweenAllPairsOfLayouts) {
    std::vector<PixelLayout> layouts = {R3G3B2, A1R5G5B5, kGrey};
    for (int format = 0; format < 20; ++format)
        if (const PixelLayout& layout = GetPixelLayout(TextureFormat(format)); layout.bytesPerPixel)
            if (layout.component == PixelLayout::kInteger) layouts.push_back(layout);
    // Nine formats have to join the three layouts above. A format that drops out of the loop would
    // otherwise go untested without notice.
    ASSERT_EQ(layouts.size(), 12u);
    // The default seed makes the noise the same in each run, so a failure can be repeated.
    std::mt19937 random;
    for (const PixelLayout& from : layouts)
        for (const PixelLayout& to : layouts)
            for (int count : {1, 4, 15, 16, 17, 37}) {
                // ConvertPlainly moves single channels and can't mix colours, so it has no answer
                // for a grey destination.
                if (from == to || to == kGrey) continue;
                Image source(count, 2, from), destination(count, 2, to);
                std::generate_n(&source.bytes[16], source.bytes.size() - 32, std::ref(random));
                Blit(destination.GetSurface(), source.GetSurface(), kBlitCopy);
                std::vector<uint32_t> expected = source.GetPixels();
                for (uint32_t& pixel : expected) pixel = ConvertPlainly(pixel, from, to);
                ASSERT_EQ(destination.GetPixels(), expected)
                    << std::hex << from.red << '/' << from.alpha << " to " << to.red << '/' << to.alpha;
            }
}

TEST(Blit, CopiesTheSharedPart) {
    for (const PixelLayout& layout : {R5G6B5, A4R4G4B4}) {
        // The images overlap in 2x2 pixels. Source column 3 is left out, and the destination's
        // last row keeps its 7 and 8.
        Image source(3, 2, layout, {1, 2, 3, 4, 5, 6}), destination(2, 3, layout, {0, 0, 0, 0, 7, 8});
        Blit(destination.GetSurface(), source.GetSurface(), kBlitCopy);
        EXPECT_THAT(destination.GetPixels(), ElementsAre(1, 2, 4, 5, 7, 8));
    }
}

TEST(Blit, PlacesAndClips) {
    Image source(3, 2, kGrey, {1, 2, 3, 4, 5, 6});
    struct Case {
        int x, y;
        std::vector<uint32_t> pixels;
    };
    // x and y say where the source's first pixel lands. At x = -2 only its third column is
    // visible, so 3 and 6 arrive in column 0. The extreme offsets have to be clipped without an
    // overflow in the sums.
    for (auto& [x, y, pixels] : std::initializer_list<Case>{{-2, 0, {3, 0, 0, 6, 0, 0}},
                                                            {1, 1, {0, 0, 0, 0, 1, 2}},
                                                            {0, -1, {4, 5, 6, 0, 0, 0}},
                                                            {3, 0, {0, 0, 0, 0, 0, 0}},
                                                            {INT32_MIN, INT32_MAX, {0, 0, 0, 0, 0, 0}}}) {
        Image destination(3, 2, kGrey, {0, 0, 0, 0, 0, 0});
        BlitAt(destination.GetSurface(), x, y, source.GetSurface());
        EXPECT_EQ(destination.GetPixels(), pixels) << x << ' ' << y;
    }
}

TEST(Blit, ScalesToTheNearestPixels) {
    EXPECT_THAT(Scale(R8G8B8, kBlitNearest, 4, {7}), ElementsAre(7, 7, 7, 7));
    EXPECT_THAT(Scale(A8R8G8B8, kBlitNearest, 4, {7, 8}), ElementsAre(7, 7, 8, 8));
    // Samples are taken at the middle of each destination pixel: 0.5 * 2.5 = 1.25 and 1.5 * 2.5 =
    // 3.75 pick the pixels at index 1 and 3.
    EXPECT_THAT(Scale(R5G6B5, kBlitNearest, 2, {1, 2, 3, 4, 5}), ElementsAre(2, 4));
    for (BlitMode mode : {kBlitNearest, kBlitBilinear}) { // longer rows than the blitter's buffers
        Image source(100, 1, R5G6B5), destination(200, 3, A8R8G8B8);
        for (int i = 0; i < 100; ++i)
            source.bytes[size_t(16 + 2 * i)] = uint8_t(i & 31), source.bytes[size_t(17 + 2 * i)] = 0;
        Blit(destination.GetSurface(), source.GetSurface(), mode);
        // Both modes have to double each pixel here. Destination pixel 130 comes from source pixel
        // 65, whose blue of 65 & 31 = 1 becomes 8.
        for (size_t i = 0; i < 600; ++i)
            ASSERT_EQ(destination.GetPixels()[i], 0xFF000000 | (i % 200 / 2 & 31) << 3) << i;
    }
}

TEST(Blit, ScalesBilinearly) {
    // When a row grows, its ends stay on the ends of the source, and the middle 127.5 is cut to
    // 127. When it shrinks, samples lie at pixel middles: 2.5 is cut to 2, and three pixels into
    // one give just the middle one.
    EXPECT_THAT(Scale(kGrey, kBlitBilinear, 3, {0, 255}), ElementsAre(0, 127, 255));
    EXPECT_THAT(Scale(kGrey, kBlitBilinear, 2, {1, 4, 10, 20}), ElementsAre(2, 15));
    EXPECT_THAT(Scale(kGrey, kBlitBilinear, 1, {10, 20, 90}), ElementsAre(20));
    EXPECT_THAT(Scale(A8R8G8B8, kBlitBilinear, 3, {0, 0xFF00FF40}), ElementsAre(0, 0x7F007F20, 0xFF00FF40));
    EXPECT_THAT(Scale(R5G6B5, kBlitBilinear, 3, {0, 0xFFFF}), ElementsAre(0, 15 << 11 | 31 << 5 | 15, 0xFFFF));
    EXPECT_THAT(Scale(A4R4G4B4, kBlitBilinear, 3, {0xF000, 0x0F00}), ElementsAre(0xF000, 0x7700, 0x0F00));
    // Half way, blue is cut to 31 / 2 = 15, but the single bit of alpha stays set, where cutting
    // it likewise would have cleared it.
    EXPECT_THAT(Scale(A1R5G5B5, kBlitBilinear, 3, {0x8000, 0x001F}), ElementsAre(0x8000, 0x800F, 0x001F));
    EXPECT_THAT(Scale(R3G3B2, kBlitBilinear, 3, {0, 0xFF}), ElementsAre(0, 3 << 5 | 3 << 2 | 1, 0xFF));

    // A step of one seventh isn't exact, and short weights cut it further.
    EXPECT_THAT(Scale(GetPixelLayout(RGBA32), kBlitBilinear, 8, {0, 255}),
                ElementsAre(0, 36, 72, 109, 145, 182, 218, 254));
    // The exact second value is 36.4 and the fourth 109.3. This layout gives 35 and 108 where
    // RGBA32 gives 36 and 109, so the two can't share one expectation.
    EXPECT_THAT(Scale(A8R8G8B8, kBlitBilinear, 8, {0, 255}), ElementsAre(0, 35, 72, 108, 145, 181, 218, 254));
}

TEST(Blit, HalvingGivesTheSameResultAsGeneralScaling) {
    std::mt19937 random;
    for (TextureFormat format : {Alpha8, RGB24, RGBA32, BGRA32, RGB565}) {
        const PixelLayout& layout = GetPixelLayout(format);
        Image source(10, 6, layout), halved(5, 3, layout);
        std::generate_n(&source.bytes[16], source.bytes.size() - 32, std::ref(random));
        Blit(halved.GetSurface(), source.GetSurface(), kBlitBilinear);
        std::vector<uint32_t> from = source.GetPixels(), expected(15);
        for (uint32_t mask : {layout.red, layout.green, layout.blue, layout.alpha})
            for (size_t i = 0; mask && i < 15; ++i) {
                auto get = [&, low = std::countr_zero(mask)](size_t at) { return (from[at] & mask) >> low; };
                // The upper left of the four source pixels: two source rows of 10 for each row of
                // 5. For i = 7 that is 20 + 4 = 24, or row 2, column 4.
                size_t at = i / 5 * 20 + i % 5 * 2;
                // The order of rounding matters: each pair is halved first, then the two halves.
                // 1, 2, 2 and 3 give (1 + 2) / 2 = 1, while 8 / 4 would give 2.
                expected[i] |= ((get(at) + get(at + 1)) / 2 + (get(at + 10) + get(at + 11)) / 2) / 2
                               << std::countr_zero(mask);
            }
        EXPECT_EQ(halved.GetPixels(), expected) << format;
    }
}

TEST(Blit, FlipsRowsInPlace) {
    Image image(2, 3, R8G8B8, {1, 2, 3, 4, 5, 6});
    FlipSurfaceVertically(image.GetSurface());
    EXPECT_THAT(image.GetPixels(), ElementsAre(5, 6, 3, 4, 1, 2));

    Image part(2, 2, kGrey, {1, 2, 3, 4}); // flips only the first column
    BlitSurface surface = part.GetSurface();
    // The distance between rows remains 2 bytes, so the second column has to stay as it was.
    surface.width = 1;
    FlipSurfaceVertically(surface);
    EXPECT_THAT(part.GetPixels(), ElementsAre(3, 2, 1, 4));

    Image wide(3000, 2, kGrey);
    std::fill_n(&wide.bytes[16], 3000, 1);
    FlipSurfaceVertically(wide.GetSurface());
    EXPECT_THAT(std::vector(&wide.bytes[3016], &wide.bytes[6016]), testing::Each(1));
}
