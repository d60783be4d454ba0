#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Math/Color.h"

/// Each block of a PVRTC image has two colours, which lie at its centre and blend into those of the blocks around it,
/// and says for each pixel how much of either to take. Images repeat at their edges.
class PVRTCDecoder {
public:
    static constexpr int kBlockHeight = 4;

    /// Both sides are powers of two: the order of the blocks needs that.
    PVRTCDecoder(TextureFormat format, int width, int height, const uint8_t* source);

    int GetRowCount() const { return int(m_RowOrder.size()); }

    /// Decodes some rows of blocks, as far as they lie within the size. `pixels` is the image's first one. Threads may
    /// share the work.
    void DecodeRows(int firstRow, int endRow, int width, int height, ColorRGBA32* pixels, int pitch) const;

private:
    struct Block;
    using Order = Vector<uint32_t, MemLabel::Texture>;

    Block LoadBlock(int column, int row) const;
    void LoadRow(int row, Block* blocks) const;
    static int GetMixedWeight(const Block* const (&rows)[3], int x, int y);
    void DecodeBlock(const Block* const (&rows)[3], int width, int height, ColorRGBA32* pixels, int pitch) const;

    const uint8_t* m_Source;
    int m_BlockWidth;
    Order m_ColumnOrder, m_RowOrder; // together, the place of a block
};
