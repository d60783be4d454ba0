#include "Platform/Procedural/PVRTCEncoder.h"
#include <algorithm>
#include <bit>
#include <cassert>
#include <cmath>
#include <cstring>
#include <vector>

namespace Procedural {
namespace {
constexpr int kBlockSide = 4;      // in pixels
constexpr int kHighestAlpha = 238; // of colours that aren't opaque

/// A block's two colours, as they are stored and as a decoder reads them.
struct Block {
    uint32_t stored[2];
    float colors[2][4];
};

/// Opaque colours have 5 bits a channel. Others have 4, and 3 for alpha, which reaches only kHighestAlpha. The first
/// colour's blue has one bit less, for a flag. The first colour is rounded down and the second up, so that pixels can
/// be mixed from them.
void Quantize(const int (&color)[4], bool isFirst, Block& block) {
    const bool isOpaque = color[3] > (kHighestAlpha + 255) / 2;
    const int bits = isOpaque ? 5 : 4;
    int values[4];
    for (int i = 0; i < 4; ++i) {
        const int highest = i == 3 ? 7 : (1 << (i == 2 ? bits - isFirst : bits)) - 1;
        const int brightest = i == 3 ? kHighestAlpha : 255;
        values[i] = std::min((color[i] * highest + (isFirst ? 0 : brightest - 1)) / brightest, highest);
        block.colors[!isFirst][i] = float(values[i] * brightest) / float(highest);
    }
    if (isOpaque) block.colors[!isFirst][3] = 255;
    const int blue = values[2] << int(isFirst);
    block.stored[!isFirst] = uint32_t(isOpaque ? 0x8000 | values[0] << 10 | values[1] << 5 | blue
                                               : values[3] << 12 | values[0] << 8 | values[1] << 4 | blue);
}

/// Morton order: the bits of row and column alternate. The longer side's remaining bits follow on top.
size_t GetBlockIndex(int column, int row, int columns, int rows) {
    const int shared = std::min(columns, rows);
    size_t index = 0;
    int shift = 0;
    for (int bit = 1; bit < shared; bit *= 2) {
        index |= size_t((row & bit) != 0) << shift++;
        index |= size_t((column & bit) != 0) << shift++;
    }
    return index | size_t((columns > rows ? column : row) / shared) << shift;
}

class Encoder {
public:
    Encoder(const uint8_t* rgba, int width, int height)
        : m_Pixels(rgba),
          m_Width(width),
          m_Height(height),
          m_Columns(std::max(width, 8) / kBlockSide),
          m_Rows(std::max(height, 8) / kBlockSide),
          m_Blocks(size_t(m_Columns) * size_t(m_Rows)) {}

    void Encode(uint8_t* bytes) {
        for (int row = 0; row < m_Rows; ++row)
            for (int column = 0; column < m_Columns; ++column) ChooseColors(column, row);
        for (int row = 0; row < m_Rows; ++row)
            for (int column = 0; column < m_Columns; ++column) {
                const Block& block = GetBlock(column, row);
                const uint32_t words[2] = {ChooseWeights(column, row), block.stored[0] | block.stored[1] << 16};
                memcpy(bytes + sizeof words * GetBlockIndex(column, row, m_Columns, m_Rows), words, sizeof words);
            }
    }

private:
    const uint8_t* GetPixel(int x, int y) const {
        return m_Pixels + 4 * (size_t(y % m_Height) * size_t(m_Width) + size_t(x % m_Width));
    }
    Block& GetBlock(int column, int row) { return m_Blocks[size_t(row * m_Columns + column)]; }

    /// The lowest and the highest value of each channel.
    void ChooseColors(int column, int row) {
        int lowest[4] = {255, 255, 255, 255}, highest[4] = {};
        for (int i = 0; i < kBlockSide * kBlockSide; ++i) {
            const uint8_t* pixel = GetPixel(column * kBlockSide + i % kBlockSide, row * kBlockSide + i / kBlockSide);
            for (int c = 0; c < 4; ++c) {
                lowest[c] = std::min<int>(lowest[c], pixel[c]);
                highest[c] = std::max<int>(highest[c], pixel[c]);
            }
        }
        Quantize(lowest, true, GetBlock(column, row));
        Quantize(highest, false, GetBlock(column, row));
    }

    /// Two bits for each of the block's pixels.
    uint32_t ChooseWeights(int column, int row) {
        uint32_t weights = 0;
        for (int i = 0; i < kBlockSide * kBlockSide; ++i)
            weights |= ChooseWeight(column * kBlockSide + i % kBlockSide, row * kBlockSide + i / kBlockSide) << 2 * i;
        return weights;
    }

    /// Decoders interpolate both colours between the centres of the blocks. A pixel stores its share of the second
    /// colour: 0, 3, 5 or 8 eighths.
    uint32_t ChooseWeight(int x, int y) {
        const int left = x + m_Columns * kBlockSide - kBlockSide / 2, top = y + m_Rows * kBlockSide - kBlockSide / 2;
        const float right = float(left % kBlockSide) / kBlockSide, below = float(top % kBlockSide) / kBlockSide;
        const Block* corners[4];
        for (int corner = 0; corner < 4; ++corner)
            corners[corner] =
                &GetBlock((left / kBlockSide + corner % 2) % m_Columns, (top / kBlockSide + corner / 2) % m_Rows);
        const uint8_t* pixel = GetPixel(x, y);
        float along = 0, length = 0;
        for (int c = 0; c < 4; ++c) {
            auto mix = [&](int color) {
                auto get = [&](int corner) { return corners[corner]->colors[color][c]; };
                return std::lerp(std::lerp(get(0), get(1), right), std::lerp(get(2), get(3), right), below);
            };
            const float first = mix(0), step = mix(1) - first;
            along += (float(pixel[c]) - first) * step;
            length += step * step;
        }
        const float eighths = length > 0 ? 8 * along / length : 0;
        if (eighths < 1.5f) return 0;
        if (eighths < 4) return 1;
        return eighths < 6.5f ? 2 : 3;
    }

    const uint8_t* const m_Pixels;
    const int m_Width, m_Height;
    const int m_Columns, m_Rows; // in blocks
    std::vector<Block> m_Blocks;
};
} // namespace

size_t GetPVRTCSize(int width, int height) { return size_t(std::max(width, 8)) * size_t(std::max(height, 8)) / 2; }

void EncodePVRTC(const uint8_t* rgba, int width, int height, uint8_t* bytes) {
    assert(std::has_single_bit(unsigned(width)) && std::has_single_bit(unsigned(height)));
    Encoder(rgba, width, height).Encode(bytes);
}
} // namespace Procedural
