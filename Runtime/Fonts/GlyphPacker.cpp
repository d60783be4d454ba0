#include "Runtime/Fonts/GlyphPacker.h"
#include <algorithm>
#include <bit>
#include <cassert>

void GlyphPacker::Reset(int textureWidth, int textureHeight, int cellSize) {
    assert(std::has_single_bit(unsigned(cellSize)) && textureWidth % cellSize == 0 && textureHeight % cellSize == 0);
    m_CellSize = cellSize;
    m_CellsPerRow = textureWidth / cellSize;
    m_CellCount = m_CellsPerRow * (textureHeight / cellSize);
    m_PackCellIndex = 0;
    ResetGlyphPacker();
}

void GlyphPacker::ResetGlyphPacker() {
    m_PackedRects.clear();
    m_PackCandidates = {{0, 0}};
    m_PackCursor = m_PackCandidates.begin();
}

bool GlyphPacker::Place(RectInt& rect) {
    if (!m_CellCount || rect.width > m_CellSize || rect.height > m_CellSize) return false;
    auto corner = FindFreeCorner(rect.width, rect.height);
    if (corner == m_PackCandidates.end()) {
        if (m_PackCellIndex + 1 >= m_CellCount) return false;
        ++m_PackCellIndex;
        ResetGlyphPacker();
        corner = m_PackCursor;
    }

    rect.x = corner->x;
    rect.y = corner->y;
    Slide(rect, &RectInt::x);
    Slide(rect, &RectInt::y);
    m_PackedRects.push_back(rect);
    m_PackCursor = m_PackCandidates.erase(corner);
    m_PackCandidates.insert({rect.x + rect.width, rect.y});
    m_PackCandidates.insert({rect.x, rect.y + rect.height});

    rect.x += m_PackCellIndex % m_CellsPerRow * m_CellSize;
    rect.y += m_PackCellIndex / m_CellsPerRow * m_CellSize;
    return true;
}

GlyphPacker::Corners::iterator GlyphPacker::FindFreeCorner(int width, int height) const {
    auto isFree = [&](Corner corner) { return IsRectFree({corner.x, corner.y, width, height}); };
    const auto end = m_PackCandidates.end();
    if (auto found = std::find_if(m_PackCursor, end, isFree); found != end) return found;
    const auto found = std::find_if(m_PackCandidates.begin(), m_PackCursor, isFree);
    return found != m_PackCursor ? found : end;
}

bool GlyphPacker::IsRectFree(const RectInt& rect) const {
    if (rect.x < 0 || rect.y < 0 || rect.x + rect.width > m_CellSize || rect.y + rect.height > m_CellSize) return false;
    return std::ranges::none_of(m_PackedRects, [&](const RectInt& placed) {
        return placed.x + placed.width > rect.x && placed.y + placed.height > rect.y &&
               placed.x < rect.x + rect.width && placed.y < rect.y + rect.height;
    });
}

/// Moves the rectangle towards the cell's origin until it touches another one, but no further than to 1.
void GlyphPacker::Slide(RectInt& rect, int RectInt::*axis) const {
    RectInt moved = rect;
    while (moved.*axis > 1) {
        --(moved.*axis);
        if (!IsRectFree(moved)) return;
        rect = moved;
    }
}
