#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/Rect.h"
#include <memory>

/// A node of the binary tree that packs rectangles into an atlas: a free or occupied area, or one that is cut in two.
class AtlasNode : public Labeled<MemLabel::Texture> {
public:
    explicit AtlasNode(const RectInt& area) : m_Area(area) {}

    /// Finds a place in the first free area that is large enough; null when there is none. The padding lies at the
    /// right and on top. Aligned places begin at multiples of 4.
    const AtlasNode* Insert(bool alignTo4, int width, int height, int padding);
    const RectInt& GetArea() const { return m_Area; }

private:
    void Cut(bool alignTo4, int width, int height, int padding);

    std::unique_ptr<AtlasNode> m_Left, m_Right; // both or none
    RectInt m_Area;
    bool m_Occupied = false;
};
