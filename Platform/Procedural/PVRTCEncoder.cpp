#include "Platform/Procedural/PVRTCEncoder.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

namespace Procedural {
namespace {
constexpr int kSide = 4; // of a block

/// A block's two colours, as they are stored and as a decoder reads them.
struct Block {
    uint32_t stored[2];
    float colors[2][4];
};

/// Opaque colours have 5 bits a channel. Others have 4, and 3 for alpha, which reaches only 238. The first colour's
/// blue has one bit less, for a flag. The first colour is rounded down and the second up, so that pixels can be mixed
/// from them.
void Quantize(const int (&color)[4], bool isFirst, Block& block) {
    const bool isOpaque = color[3] > 246;
    const int bits = isOpaque ? 5 : 4;
    int values[4];
    for (int i = 0; i < 4; ++i) {
        const int highest = i == 3 ? 7 : (1 << (i == 2 ? bits - isFirst : bits)) - 1;
        const int brightest = i == 3 ? 238 : 255;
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
} // namespace

size_t GetPVRTCSize(int width, int height) { return size_t(std::max(width, 8)) * size_t(std::max(height, 8)) / 2; }

void EncodePVRTC(const uint8_t* rgba, int width, int height, uint8_t* bytes) {
    const int columns = std::max(width, 8) / kSide, rows = std::max(height, 8) / kSide;
    auto getPixel = [&](int x, int y) { return rgba + 4 * (size_t(y % height) * size_t(width) + size_t(x % width)); };

    std::vector<Block> blocks(size_t(columns) * size_t(rows));
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            int lowest[4] = {255, 255, 255, 255}, highest[4] = {};
            for (int i = 0; i < kSide * kSide; ++i) {
                const uint8_t* pixel = getPixel(column * kSide + i % kSide, row * kSide + i / kSide);
                for (int c = 0; c < 4; ++c) {
                    lowest[c] = std::min<int>(lowest[c], pixel[c]);
                    highest[c] = std::max<int>(highest[c], pixel[c]);
                }
            }
            Block& block = blocks[size_t(row * columns + column)];
            Quantize(lowest, true, block);
            Quantize(highest, false, block);
        }

    // Decoders interpolate both colours between the centres of the blocks. Each pixel stores its share of the second
    // colour: 0, 3, 5 or 8 eighths.
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            uint32_t weights = 0;
            for (int i = 0; i < kSide * kSide; ++i) {
                const int x = column * kSide + i % kSide, y = row * kSide + i / kSide;
                const int left = x + columns * kSide - 2, top = y + rows * kSide - 2;
                const float right = float(left % kSide) / kSide, below = float(top % kSide) / kSide;
                const Block* corners[4];
                for (int corner = 0; corner < 4; ++corner)
                    corners[corner] = &blocks[size_t((top / kSide + corner / 2) % rows * columns +
                                                     (left / kSide + corner % 2) % columns)];
                const uint8_t* pixel = getPixel(x, y);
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
                weights |= uint32_t(eighths < 1.5f ? 0 : eighths < 4 ? 1 : eighths < 6.5f ? 2 : 3) << 2 * i;
            }
            const Block& block = blocks[size_t(row * columns + column)];
            const uint32_t words[2] = {weights, block.stored[0] | block.stored[1] << 16};
            memcpy(bytes + 8 * GetBlockIndex(column, row, columns, rows), words, sizeof words);
        }
}
} // namespace Procedural
