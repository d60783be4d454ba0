#include "Runtime/Images/Codecs/PVRTCDecoder.h"
#include <algorithm>
#include <bit>
#include <cassert>
#include <cstring>
#include <span>

namespace {
/// Four channels of sixteen bits in one number, so that one operation applies to all. Red is the lowest.
using Channels = uint64_t;
constexpr Channels kAllChannels = 0x0001'0001'0001'0001, kAlpha = 0x0001'0000'0000'0000;
constexpr Channels kColors = kAllChannels - kAlpha;

constexpr uint8_t kTransparent = 0x10; // a flag in the weights of transparent pixels

uint32_t Widen(uint32_t value, int bits, int newBits) {
    return value << (newBits - bits) | value >> (2 * bits - newBits);
}
} // namespace

struct PVRTCDecoder::Block {
    /// In blocks that are eight pixels wide, every other pixel may take its weight from these neighbours, as their
    /// average.
    enum class Between : uint8_t { Nothing, All, LeftAndRight, AboveAndBelow };

    Channels colors[2];  // five bits per channel
    uint8_t weights[32]; // each pixel's share of the second colour, in eighths
    Between between;
};

namespace {
/// Opaque colours have five bits per channel. The others have four bits, and three for alpha. The first colour of a
/// block has one bit less for blue, as a flag takes its place.
Channels UnpackColor(uint32_t color, bool isFirst) {
    auto get = [&](int lowest, int bits) { return Channels(Widen(color >> lowest & ((1u << bits) - 1), bits, 5)); };
    bool isOpaque = color & 0x8000;
    Channels red = isOpaque ? get(10, 5) : get(8, 4), green = isOpaque ? get(5, 5) : get(4, 4);
    Channels blue = isFirst ? get(1, isOpaque ? 4 : 3) : get(0, isOpaque ? 5 : 4);
    Channels alpha = isOpaque ? 30 : (color >> 12 & 7) << 2;
    return red | green << 16 | blue << 32 | alpha << 48;
}

/// Converts channels of five bits that were multiplied by 32, the sum of the interpolation's weights, to eight bits.
Channels ToBytes(Channels sum) {
    return (sum >> 2 & 0xFF * kAllChannels) + (sum >> 7 & 0x07 * kColors) + (sum >> 6 & 0x0F * kAlpha);
}

ColorRGBA32 Pack(Channels channels) {
    channels = (channels | channels >> 8) & 0x0000'FFFF'0000'FFFF;
    return std::bit_cast<ColorRGBA32>(uint32_t(channels | channels >> 16));
}

/// Fills in 0, 1, 2 and so on, with the bits of each number spread to the places that are set in the mask.
void CountIn(uint32_t mask, std::span<uint32_t> numbers) {
    uint32_t number = 0;
    for (uint32_t& next : numbers) {
        next = number;
        number = (number - mask) & mask;
    }
}
} // namespace

PVRTCDecoder::PVRTCDecoder(TextureFormat format, int width, int height, const uint8_t* source)
    : m_Source(source),
      m_BlockWidth(format == PVRTC_RGB2 || format == PVRTC_RGBA2 ? 8 : 4),
      m_ColumnOrder(size_t(std::max(width / m_BlockWidth, 2))),
      m_RowOrder(size_t(std::max(height / kBlockHeight, 2))) {
    assert(std::has_single_bit(unsigned(width)) && std::has_single_bit(unsigned(height)));
    // Blocks are in Morton order: the bits of column and row alternate, and further bits of the larger one follow on
    // top.
    size_t columns = m_ColumnOrder.size(), rows = m_RowOrder.size(), square = std::min(columns, rows);
    uint32_t shared = uint32_t(square * square) - 1;
    CountIn((shared & 0xAAAAAAAA) | (columns > rows ? ~shared : 0), m_ColumnOrder);
    CountIn((shared & 0x55555555) | (rows > columns ? ~shared : 0), m_RowOrder);
}

PVRTCDecoder::Block PVRTCDecoder::LoadBlock(int column, int row) const {
    static constexpr uint8_t kWeights[2][4] = {{0, 3, 5, 8}, {0, 4, 4 | kTransparent, 8}};
    uint32_t words[2];
    memcpy(words, m_Source + 8 * size_t(m_ColumnOrder[size_t(column)] | m_RowOrder[size_t(row)]), sizeof words);
    auto [bits, colors] = words;
    bool flag = colors & 1;
    Block block = {{UnpackColor(colors & 0xFFFF, true), UnpackColor(colors >> 16, false)}, {}, Block::Between::Nothing};
    if (m_BlockWidth == 4) {
        for (int i = 0; i < 16; ++i) block.weights[i] = kWeights[flag][bits >> 2 * i & 3];
        return block;
    }
    if (!flag) {
        for (int i = 0; i < 32; ++i) block.weights[i] = bits >> i & 1 ? 8 : 0;
        return block;
    }
    // The lowest bits of the first and of the middle weight select the neighbours to average. In the weights
    // themselves, they are replaced by the bits above them.
    auto replaceBit = [&bits = bits](int at) { bits = (bits & ~(1u << at)) | (bits >> 1 & 1u << at); };
    block.between = Block::Between::All;
    if (bits & 1) {
        block.between = bits >> 20 & 1 ? Block::Between::AboveAndBelow : Block::Between::LeftAndRight;
        replaceBit(20);
    }
    replaceBit(0);
    for (int i = 0; i < 32; ++i) block.weights[i] = kWeights[0][bits >> (i & ~1) & 3];
    return block;
}

/// Loads a row of blocks, and at both ends one more from the opposite edge, since the image repeats.
void PVRTCDecoder::LoadRow(int row, Block* blocks) const {
    int count = int(m_ColumnOrder.size());
    row = (row + GetRowCount()) % GetRowCount();
    for (int i = 0; i < count; ++i) blocks[i + 1] = LoadBlock(i, row);
    blocks[0] = blocks[count];
    blocks[count + 1] = blocks[1];
}

/// The weight of a pixel in the block rows[1]. The blocks above and below are in `rows` too, and all have neighbours.
int PVRTCDecoder::GetMixedWeight(const Block* const (&rows)[3], int x, int y) {
    Block::Between between = rows[1]->between;
    if (between == Block::Between::Nothing || (x + y) % 2 == 0) return rows[1]->weights[y * 8 + x];
    auto get = [&](int x, int y) { return rows[1 + (y >> 2)][x >> 3].weights[(y & 3) * 8 + (x & 7)]; };
    int across = get(x - 1, y) + get(x + 1, y), down = get(x, y - 1) + get(x, y + 1);
    if (between == Block::Between::LeftAndRight) return (across + 1) / 2;
    if (between == Block::Between::AboveAndBelow) return (down + 1) / 2;
    return (across + down + 2) / 4;
}

void PVRTCDecoder::DecodeBlock(const Block* const (&rows)[3], int width, int height, ColorRGBA32* pixels,
                               int pitch) const {
    const int step = 8 / m_BlockWidth;
    for (int y = 0; y < height; ++y, pixels += pitch) {
        // The colours of the left, this and the right block, interpolated vertically for this line. The distance
        // between the centres of two blocks is four steps vertically, and eight horizontally.
        Channels sides[2][3];
        unsigned down = unsigned(y + 2);
        Channels below = down % 4;
        const Block *upper = rows[down / 4] - 1, *lower = rows[down / 4 + 1] - 1;
        for (int color = 0; color < 2; ++color)
            for (int i = 0; i < 3; ++i)
                sides[color][i] = upper[i].colors[color] * (4 - below) + lower[i].colors[color] * below;

        for (int x = 0; x < width; ++x) {
            unsigned across = unsigned(x * step + 4);
            Channels right = across % 8;
            auto mix = [&](const Channels* colors) {
                return ToBytes(colors[across / 8] * (8 - right) + colors[across / 8 + 1] * right);
            };
            int weight = step == 1 ? GetMixedWeight(rows, x, y) : rows[1]->weights[y * 4 + x];
            Channels second = Channels(weight & 15);
            Channels channels = (mix(sides[0]) * (8 - second) + mix(sides[1]) * second) >> 3 & 0xFF * kAllChannels;
            if (weight & kTransparent) channels &= ~(0xFF * kAlpha);
            pixels[x] = Pack(channels);
        }
    }
}

void PVRTCDecoder::DecodeRows(int firstRow, int endRow, int width, int height, ColorRGBA32* pixels, int pitch) const {
    size_t rowSize = m_ColumnOrder.size() + 2;
    TempVector<Block> blocks(3 * rowSize);
    Block* rows[3] = {&blocks[0], &blocks[rowSize], &blocks[2 * rowSize]};
    LoadRow(firstRow - 1, rows[0]);
    LoadRow(firstRow, rows[1]);
    for (int row = firstRow; row < endRow; ++row) {
        LoadRow(row + 1, rows[2]);
        int y = row * kBlockHeight;
        for (int x = 0, column = 1; x < width; x += m_BlockWidth, ++column)
            DecodeBlock({rows[0] + column, rows[1] + column, rows[2] + column}, std::min(m_BlockWidth, width - x),
                        std::min(kBlockHeight, height - y), pixels + ptrdiff_t(y) * pitch + x, pitch);
        std::rotate(rows, rows + 1, rows + 3);
    }
}
