#pragma once
#include <cstdint>

/// Widths along the four sides of a rectangle.
struct RectOffset {
    static constexpr const char* kTypeName = "RectOffset";
    int32_t left = 0, right = 0, top = 0, bottom = 0;

    bool operator==(const RectOffset&) const = default;
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(left, "m_Left");
        t.Transfer(right, "m_Right");
        t.Transfer(top, "m_Top");
        t.Transfer(bottom, "m_Bottom");
    }
};
