#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/Rect.h"
#include <set>

/// Finds room for rectangles in a texture, one at a time. The texture is cut into square cells, which are filled one
/// after the other, so that a search compares with few rectangles however large the texture is. In a cell, the corners
/// beside placed rectangles are tried diagonal by diagonal, starting where the last search ended.
class GlyphPacker {
public:
    GlyphPacker() { ResetGlyphPacker(); }
    GlyphPacker(const GlyphPacker&) = delete; // m_PackCursor is an iterator into m_PackCandidates

    /// Forgets all rectangles. Sizes are powers of two, and a cell is no larger than the texture.
    void Reset(int textureWidth, int textureHeight, int cellSize);
    /// Sets the rectangle's x and y. Returns false if the last cell has no room for it.
    bool Place(RectInt& rect);

private:
    struct Corner {
        int x, y;
        bool operator<(const Corner& other) const {
            return x + y != other.x + other.y ? x + y < other.x + other.y : x < other.x;
        }
    };
    using Corners = std::set<Corner, std::less<>, LabelAllocator<Corner, MemLabel::Font>>;

    void ResetGlyphPacker(); // starts a new cell
    Corners::iterator FindFreeCorner(int width, int height) const;
    bool IsRectFree(const RectInt& rect) const;
    void Slide(RectInt& rect, int RectInt::*axis) const;

    Vector<RectInt, MemLabel::Font> m_PackedRects; // this and the next two describe the open cell, in its coordinates
    Corners m_PackCandidates;
    Corners::iterator m_PackCursor;
    int m_CellSize = 1, m_CellsPerRow = 0, m_CellCount = 0;
    int m_PackCellIndex = 0;
};
