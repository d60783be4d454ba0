/*
 * Decodes small handmade blocks, and large ones of noise, and compares the pixels with values
 * known in advance. Decode checks the expected data size, runs DecompressImage and returns the
 * pixels, while MakePVRTC and MakeNoise supply its input. The handmade blocks isolate one rule at
 * a time, such as block order, colour blending or weights, and the noise covers the rest through
 * checksums. Further tests call DecompressImage directly to see what it refuses and where it stops
 * writing.
 */
#include "Runtime/Images/Codecs/ImageDecoder.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Threads/JobScheduler.h"
#include <cstring>
#include <gmock/gmock.h>
#include <random>

using testing::Each;
using testing::ElementsAre;
using testing::ElementsAreArray;
using Pixels = std::vector<ColorRGBA32>;

namespace {
constexpr ColorRGBA32 kBlack = {0, 0, 0, 255}, kWhite = {255, 255, 255, 255};

/// Blocks are given as little-endian numbers.
Pixels Decode(TextureFormat format, int width, int height, const std::vector<uint64_t>& blocks) {
    // A block of 16 bytes takes two numbers, so the sizes are compared in bytes. The odd filling
    // below makes a pixel that was never written stand out.
    EXPECT_EQ(CalculateImageSize(width, height, format), int64_t(blocks.size() * 8));
    Pixels pixels(size_t(width * height), {1, 2, 3, 4});
    EXPECT_TRUE(DecompressImage(format, width, height, reinterpret_cast<const uint8_t*>(blocks.data()), width, height,
                                pixels.data()));
    return pixels;
}

std::vector<uint64_t> MakeNoise(TextureFormat format, int width, int height) {
    std::vector<uint64_t> blocks(size_t(CalculateImageSize(width, height, format) / 8));
    // The generator starts from its default seed at each call, so equal arguments give equal
    // noise. The checksums and the comparison between threads depend on that.
    std::generate(blocks.begin(), blocks.end(), std::mt19937_64());
    return blocks;
}

/// A block of PVRTC: two colours of 16 bits, the lowest bit of the first being the mode, and the pixels' weights.
constexpr uint64_t MakePVRTC(uint64_t first, uint64_t second, uint32_t bits = 0) {
    return second << 48 | first << 32 | bits;
}
// The top bit marks a colour as opaque. White leaves its lowest bit clear because in the first
// colour that bit is the mode, which kMode sets.
constexpr uint64_t kOpaqueBlack = 0x8000, kOpaqueWhite = 0xFFFE, kMode = 1;

std::vector<int> GetReds(const Pixels& pixels, size_t first, size_t count) {
    std::vector<int> reds;
    for (size_t i = first; i < first + count; ++i) reds.push_back(pixels[i].r);
    return reds;
}
} // namespace

// Noise holds every mode of a format. These sums are of pictures that a graphics library, too, decodes to the last bit.
TEST(ImageDecoder, ETC2) {
    for (auto [format, checksum] :
         {std::pair(ETC2_RGB, 2849879418u), {ETC2_RGBA1, 2915169292u}, {ETC2_RGBA8, 3662681973u}}) {
        Pixels pixels = Decode(format, 256, 256, MakeNoise(format, 256, 256));
        EXPECT_EQ(CRC32(pixels.data(), pixels.size() * 4), checksum) << format;
    }
}

TEST(ImageDecoder, DXT) {
    // Red and blue, in the order that allows for a transparent pixel, and in the other one.
    EXPECT_THAT(Decode(DXT1, 4, 1, {0xE4'F800'001F}),
                ElementsAre(ColorRGBA32{0, 0, 255, 255}, ColorRGBA32{255, 0, 0, 255}, ColorRGBA32{127, 0, 127, 255},
                            ColorRGBA32{}));
    const ColorRGBA32 mixed[] = {{255, 0, 0, 0}, {0, 0, 255, 17}, {170, 0, 85, 34}, {85, 0, 170, 255}};
    // The alphas are the hex digits of 0xF210 from the lowest up, times 17: 0, 17, 34 and 255. The
    // weights 0xE4 are 0, 1, 2, 3 from the lowest pair up, so the four pixels show the four
    // colours in turn.
    EXPECT_THAT(Decode(DXT3, 4, 1, {0xF210, 0xE4'001F'F800}), ElementsAreArray(mixed));
    // The smooth alpha has six or eight steps.
    auto getAlphas = [](uint64_t ends) {
        std::vector<int> alphas;
        // The eight pixels use the steps 0 to 7 in order, three bits each, above the two end
        // values in the low 16 bits.
        for (ColorRGBA32 pixel : Decode(DXT5, 4, 2, {0b111'110'101'100'011'010'001'000ull << 16 | ends, 0}))
            alphas.push_back(pixel.a);
        return alphas;
    };
    // The first end, 112, is larger, so six values lie between the ends, 16 apart. Below, the
    // first end is smaller: four values lie between, 20 apart, and the last two steps are fixed at
    // 0 and 255.
    EXPECT_THAT(getAlphas(0x00'70), ElementsAre(112, 0, 96, 80, 64, 48, 32, 16));
    EXPECT_THAT(getAlphas(0x64'00), ElementsAre(0, 100, 20, 40, 60, 80, 0, 255));
}

TEST(ImageDecoder, PVRTCBlocksAreTwiddled) {
    struct Case {
        TextureFormat format;
        int width, height;
        std::vector<int> order; // block indices, row by row
    };
    // The bits of row and column alternate, with the row's bit lowest, so the block to the right
    // of 0 is 2 and the one below it is 1. Once the shorter side has no bits left, the rest of the
    // longer side's follow unmixed: with two rows, column 2 is block 4.
    for (auto& [format, width, height, order] :
         std::initializer_list<Case>{{PVRTC_RGB4, 16, 16, {0, 2, 8, 10, 1, 3, 9, 11, 4, 6, 12, 14, 5, 7, 13, 15}},
                                     {PVRTC_RGBA4, 32, 8, {0, 2, 4, 6, 8, 10, 12, 14, 1, 3, 5, 7, 9, 11, 13, 15}},
                                     {PVRTC_RGB2, 16, 32, {0, 2, 1, 3, 4, 6, 5, 7, 8, 10, 9, 11, 12, 14, 13, 15}}}) {
        std::vector<uint64_t> blocks;
        // Each block carries its own index as its five bits of red.
        for (uint64_t i = 0; i < 16; ++i) blocks.push_back(MakePVRTC(kOpaqueBlack | i << 10, 0));
        Pixels pixels = Decode(format, width, height, blocks);
        int blockWidth = format == PVRTC_RGB2 ? 8 : 4, columns = width / blockWidth;
        for (int i = 0; i < 16; ++i) { // a block's centre shows only its own colour
            int x = i % columns * blockWidth + blockWidth / 2, y = i / columns * 4 + 2, red = order[size_t(i)];
            EXPECT_EQ(pixels[size_t(y * width + x)].r, red << 3 | red >> 2) << format << ' ' << i;
        }
    }
}

TEST(ImageDecoder, PVRTCColorsBlendAndWrap) {
    const uint64_t black = MakePVRTC(kOpaqueBlack, 0), white = MakePVRTC(kOpaqueWhite, 0);
    // Blocks 0 and 1 form the left column, 2 and 3 the right one. Colours sit at x = 2 and x = 6,
    // and pixel 0 lies half way between black and the white that wraps round from the right edge:
    // 127.
    Pixels narrow = Decode(PVRTC_RGB4, 8, 8, {black, black, white, white});
    EXPECT_THAT(GetReds(narrow, 0, 8), ElementsAre(127, 63, 0, 63, 127, 191, 255, 191));
    Pixels wide = Decode(PVRTC_RGB2, 16, 8, {black, white, black, white});
    EXPECT_THAT((std::array{wide[0].g, wide[16].g, wide[32].g, wide[48].g, wide[64].g, wide[80].g, wide[96].g}),
                ElementsAre(127, 63, 0, 63, 127, 191, 255));

    // Colours that aren't opaque have three bits of alpha, and fewer of the rest.
    EXPECT_THAT(Decode(PVRTC_RGBA4, 8, 8, std::vector<uint64_t>(4, MakePVRTC(0x7F8E, 0))),
                Each(ColorRGBA32{255, 140, 255, 238}));
    EXPECT_THAT(Decode(PVRTC_RGBA4, 8, 8, std::vector<uint64_t>(4, MakePVRTC(0, 0x10F1, 0xFFFFFFFF))),
                Each(ColorRGBA32{0, 255, 16, 34}));
    // Even two pixels take four blocks, the least this format stores.
    EXPECT_THAT(Decode(PVRTC_RGB4, 2, 1, std::vector<uint64_t>(4, white)), ElementsAre(kWhite, kWhite));
}

TEST(ImageDecoder, PVRTCWeights) {
    // Four equal blocks leave nothing to blend between neighbours, so the reds show the weights
    // alone.
    auto decode = [](TextureFormat format, uint64_t mode, uint32_t bits) {
        return Decode(format, format == PVRTC_RGBA4 ? 8 : 16, 8,
                      std::vector<uint64_t>(4, MakePVRTC(kOpaqueBlack | mode, kOpaqueWhite | 1, bits)));
    };
    // The weights are 0, 3, 5 and 8 eighths, and 255 * 3 / 8 is cut to 95. In the other mode both
    // middle weights are one half, and the third pixel also loses its alpha.
    EXPECT_THAT(GetReds(decode(PVRTC_RGBA4, 0, 0xE4), 0, 5), ElementsAre(0, 95, 159, 255, 0));
    Pixels punched = decode(PVRTC_RGBA4, kMode, 0xE4);
    EXPECT_THAT(std::vector(punched.begin(), punched.begin() + 4),
                ElementsAre(kBlack, ColorRGBA32{127, 127, 127, 255}, ColorRGBA32{127, 127, 127, 0}, kWhite));
    EXPECT_THAT(GetReds(decode(PVRTC_RGB2, 0, 0x00000A05), 0, 8), ElementsAre(255, 0, 255, 0, 0, 0, 0, 0));
    EXPECT_THAT(GetReds(decode(PVRTC_RGB2, 0, 0x00000A05), 16, 8), ElementsAre(0, 255, 0, 255, 0, 0, 0, 0));

    // Every other pixel has its own weight: 8, 0, 5, 3 eighths in the first row, 0, 8, 0, 0 in the second, none in the
    // third and 0, 0, 8, 0 in the last. The lowest bits of the first and of the middle one say what lies between.
    constexpr uint32_t kBits = 0b00'11'00'00'00'00'00'00'00'00'11'00'01'10'00'10, kAcross = 1, kDown = 1 | 1 << 20;
    auto getRow = [&](uint32_t bits, int y) { return GetReds(decode(PVRTC_RGB2, kMode, bits), size_t(y) * 16, 8); };
    // A pixel between takes the rounded mean of its four neighbours: the second has 8, 0, 0 and 0,
    // so 2 eighths or 63. The last one's right neighbour is in the next block: 3, 8, 0 and 0 give
    // 3 eighths.
    EXPECT_THAT(getRow(kBits, 0), ElementsAre(255, 63, 0, 95, 159, 127, 95, 95));
    // Only left and right count: the last pixel has (3 + 8) / 2, rounded up to 6 eighths, or 191.
    EXPECT_THAT(getRow(kBits | kAcross, 0), ElementsAre(255, 127, 0, 95, 159, 127, 95, 191));
    EXPECT_THAT(getRow(kBits | kDown, 0), ElementsAre(255, 0, 0, 127, 159, 127, 95, 0));
    // Bit 20 chooses the direction and must not act as a weight. The pixel's own weight is bit 21
    // alone.
    EXPECT_EQ(getRow(kBits | kDown, 2)[4], 0);
    EXPECT_EQ(getRow(kBits | kAcross | 1 << 21, 2)[4], 255);
}

TEST(ImageDecoder, RefusesWhatItCannotDecode) {
    const uint8_t data[256] = {};
    Pixels pixels(256, kWhite);
    for (TextureFormat format : {ETC_RGB4, ATC_RGB4, EAC_RG, ASTC_RGB_4x4, RGBA32, TextureFormat(0)})
        EXPECT_FALSE(DecompressImage(format, 4, 4, data, 4, 4, pixels.data())) << format;
    EXPECT_FALSE(DecompressImage(PVRTC_RGB4, 12, 12, data, 16, 16, pixels.data())) << "no power of two";
    EXPECT_FALSE(DecompressImage(PVRTC_RGB4, 0, 4, data, 4, 4, pixels.data()));
    EXPECT_THAT(pixels, Each(kWhite));
}

TEST(ImageDecoder, ClipsToTheDestination) {
    std::vector<uint64_t> black = {0, 0, 0, 0}; // black in DXT1 and in PVRTC
    // Whole blocks are written as far as there is room: 6 pixels of DXT1 fill 8, or 7 if that is
    // the room. PVRTC stops at the image's own size, although its smallest data covers 8x8.
    for (auto [format, size, room, written] :
         {std::tuple(DXT1, 6, 6, 6), {DXT1, 6, 7, 7}, {DXT1, 6, 16, 8}, {PVRTC_RGB4, 8, 6, 6}, {PVRTC_RGB4, 4, 6, 4}}) {
        // One pixel more than the destination holds, to catch a write past its end.
        Pixels pixels(size_t(room * room + 1), kWhite);
        ASSERT_TRUE(DecompressImage(format, size, size, reinterpret_cast<const uint8_t*>(black.data()), room, room,
                                    pixels.data()));
        for (int i = 0; i < room * room; ++i)
            ASSERT_EQ(pixels[size_t(i)].r, i % room < written && i / room < written ? 0 : 255)
                << size << ' ' << room << ' ' << i;
        EXPECT_EQ(pixels.back(), kWhite);
    }
}

TEST(ImageDecoder, GivesTheSameResultOnSeveralThreads) {
    for (TextureFormat format : {PVRTC_RGB2, PVRTC_RGBA4, ETC2_RGBA8, DXT5}) {
        std::vector<uint64_t> blocks = MakeNoise(format, 512, 256);
        // This runs before the scheduler exists, and the scheduler is destroyed at the end of each
        // turn so that the next format again starts without one.
        Pixels alone = Decode(format, 512, 256, blocks);
        CreateJobScheduler();
        EXPECT_TRUE(Decode(format, 512, 256, blocks) == alone) << format;
        DestroyJobScheduler();
    }
}
