#include "Samples/Workshop/EngineSide/BlockFormats.h"
#include "Runtime/Math/Vector3.h"
#include <algorithm>
#include <bit>
#include <cassert>
#include <cstring>

namespace {
/// Four by four pixels, of which each has colours from 0 to 255.
struct Block {
    Vector3f pixels[16];
    Vector3f dark, bright;
};

float GetBrightness(const Vector3f& color) { return Dot(color, {0.3f, 0.6f, 0.1f}); }

Block CutBlock(const std::vector<ColorRGBA32>& image, int size, int left, int low) {
    Block block;
    for (int i = 0; i < 16; ++i) {
        const ColorRGBA32& pixel = image[size_t((low + i / 4) * size + left + i % 4)];
        block.pixels[i] = Vector3f(pixel.r, pixel.g, pixel.b);
    }
    auto isDarker = [](const Vector3f& a, const Vector3f& b) { return GetBrightness(a) < GetBrightness(b); };
    block.dark = *std::min_element(block.pixels, block.pixels + 16, isDarker);
    block.bright = *std::max_element(block.pixels, block.pixels + 16, isDarker);
    return block;
}

/// How far a colour is on the way from one to another: from 0 to the number of steps.
int FindStep(const Vector3f& color, const Vector3f& from, const Vector3f& to, int steps) {
    const Vector3f way = to - from;
    const float length = Dot(way, way);
    return length > 0 ? int(std::clamp(Dot(color - from, way) / length, 0.f, 1.f) * float(steps) + 0.5f) : 0;
}

uint32_t Quantize(float value, int bits) { return uint32_t(value / 255 * float((1 << bits) - 1) + 0.5f); }
uint32_t PackColor(const Vector3f& color) {
    return Quantize(color.x, 5) << 11 | Quantize(color.y, 6) << 5 | Quantize(color.z, 5);
}

uint64_t PackDXT1(const Block& block) {
    constexpr uint32_t kIndices[] = {1, 3, 2, 0}; // DXT1's colour indices, from dark to bright
    const uint64_t bright = PackColor(block.bright), dark = PackColor(block.dark);
    uint64_t bits = bright | dark << 16;
    if (bright <= dark) return bits; // one colour, or too close to tell apart
    for (int i = 0; i < 16; ++i)
        bits |= uint64_t(kIndices[FindStep(block.pixels[i], block.dark, block.bright, 3)]) << (32 + 2 * i);
    return bits;
}

/// Finds the table of brightness steps that suits a half best. Returns its index and each pixel's step, where the block
/// has them.
uint64_t ChooseSteps(const Block& block, int half, const Vector3f& base) {
    constexpr int kSteps[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};
    float leastError = 1e30f;
    uint64_t best = 0;
    for (int table = 0; table < 8; ++table) {
        float error = 0;
        uint64_t candidate = uint64_t(table) << (half ? 34 : 37);
        for (int i = 0; i < 16; ++i) {
            if (i % 4 / 2 != half) continue;
            const float wanted = GetBrightness(block.pixels[i] - base);
            const bool isLarge = std::abs(wanted) * 2 > float(kSteps[table][0] + kSteps[table][1]);
            const float miss = std::abs(wanted) - float(kSteps[table][isLarge]);
            error += miss * miss;
            const int place = i % 4 * 4 + i / 4;
            candidate |= uint64_t(isLarge) << place | uint64_t(wanted < 0) << (16 + place);
        }
        if (error >= leastError) continue;
        leastError = error;
        best = candidate;
    }
    return best;
}

/// Each half of a block has a base colour, from which every pixel differs only in brightness.
uint64_t PackETC(const Block& block) {
    uint64_t bits = 0;
    int previous[3] = {};
    for (int half = 0; half < 2; ++half) {
        Vector3f sum;
        for (int i = 0; i < 16; ++i)
            if (i % 4 / 2 == half) sum += block.pixels[i];
        Vector3f base;
        for (int channel = 0; channel < 3; ++channel) {
            int value = int(Quantize(sum[channel] / 8, 5));
            if (half) value = previous[channel] + std::clamp(value - previous[channel], -4, 3);
            const int stored = half ? (value - previous[channel]) & 7 : value;
            bits |= uint64_t(stored) << ((half ? 56 : 59) - 8 * channel);
            previous[channel] = value;
            base[channel] = float(value << 3 | value >> 2);
        }
        bits |= ChooseSteps(block, half, base);
    }
    return __builtin_bswap64(bits | 1ull << 33); // bit 33 marks the second colour as a difference from the first
}
} // namespace

std::vector<uint8_t> PackBlocks(const std::vector<ColorRGBA32>& pixels, int size, TextureFormat format) {
    assert(size >= 8 && std::has_single_bit(unsigned(size)) && pixels.size() == size_t(size * size));
    const int count = size / 4;
    std::vector<uint8_t> packed(size_t(count * count) * 8);
    for (int row = 0; row < count; ++row)
        for (int column = 0; column < count; ++column) {
            const Block block = CutBlock(pixels, size, column * 4, row * 4);
            const uint64_t bits = format == DXT1 ? PackDXT1(block) : PackETC(block);
            memcpy(&packed[size_t(row * count + column) * 8], &bits, 8);
        }
    return packed;
}
