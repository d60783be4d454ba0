#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Math/Color.h"

/// Decodes PVRTC images. Each block has two colours at its centre, and for each pixel a weight between them. The
/// colours are interpolated between the centres of neighbouring blocks, and the image repeats at its edges.
class PVRTCDecoder {
public:
    static constexpr int kBlockHeight = 4;

    /// Width and height must be powers of two. The source must outlive the decoder.
    PVRTCDecoder(TextureFormat format, int width, int height, const uint8_t* source);

    int GetRowCount() const { return int(m_RowOrder.size()); } // in blocks

    /// Decodes the given rows of blocks, without pixels beyond the width and height. `pixels` is the image's first
    /// pixel, and `pitch` the distance between its rows, in pixels. Several threads may decode different rows.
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
    Order m_ColumnOrder, m_RowOrder; // combined with a bitwise or, they give the index of a block in the source
};
