#include "Runtime/Textures/AtlasNode.h"

const AtlasNode* AtlasNode::Insert(bool alignTo4, int width, int height, int padding) {
    if (m_Left) {
        const AtlasNode* place = m_Left->Insert(alignTo4, width, height, padding);
        return place ? place : m_Right->Insert(alignTo4, width, height, padding);
    }
    const int spareWidth = m_Area.width - width, spareHeight = m_Area.height - height;
    if (m_Occupied || spareWidth < padding || spareHeight < padding) return nullptr;
    if ((spareWidth <= 2 * padding && spareHeight <= 2 * padding) || (alignTo4 && spareWidth < 4 && spareHeight < 4)) {
        m_Occupied = true;
        return this;
    }
    Cut(alignTo4, width, height, padding);
    return m_Left->Insert(alignTo4, width, height, padding);
}

/// Cuts across the side that leaves more room.
void AtlasNode::Cut(bool alignTo4, int width, int height, int padding) {
    const auto [x, y, fullWidth, fullHeight] = m_Area;
    auto getCut = [&](int size) { return alignTo4 ? (size + padding + 3) & ~3 : size + padding; };
    RectInt left = m_Area, right = m_Area;
    if (fullWidth - width > fullHeight - height) {
        const int cut = getCut(width);
        left.width = width + padding;
        right = {x + cut, y, fullWidth - cut, fullHeight};
    } else {
        const int cut = getCut(height);
        left.height = height + padding;
        right = {x, y + cut, fullWidth, fullHeight - cut};
    }
    m_Left = std::make_unique<AtlasNode>(left);
    m_Right = std::make_unique<AtlasNode>(right);
}
