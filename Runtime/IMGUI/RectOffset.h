#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include <cstdint>

/// Widths along the four sides of a rectangle, in pixels.
struct RectOffset {
    static constexpr const char* kTypeName = "RectOffset";
    int32_t left = 0, right = 0, top = 0, bottom = 0;

    float GetHorizontal() const { return float(left) + float(right); }
    float GetVertical() const { return float(top) + float(bottom); }
    Rectf Remove(const Rectf& rect) const {
        return {rect.x + float(left), rect.y + float(top), rect.width - GetHorizontal(), rect.height - GetVertical()};
    }
    Rectf Add(const Rectf& rect) const {
        return {rect.x - float(left), rect.y - float(top), rect.width + GetHorizontal(), rect.height + GetVertical()};
    }

    bool operator==(const RectOffset&) const = default;
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(left, "m_Left");
        t.Transfer(right, "m_Right");
        t.Transfer(top, "m_Top");
        t.Transfer(bottom, "m_Bottom");
    }
};
