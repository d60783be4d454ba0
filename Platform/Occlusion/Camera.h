#pragma once
#include "Platform/Occlusion/Geometry.h"

namespace Occlusion {

/// A part of the screen, which goes from -1 to 1 both ways. The default is empty.
struct ScreenRect {
    float left = 1, bottom = 1, right = -1, top = -1;

    static constexpr ScreenRect Whole() { return {-1, -1, 1, 1}; }
    bool IsEmpty() const { return !(left <= right && bottom <= top); }
    ScreenRect Intersection(const ScreenRect& other) const {
        return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
                std::min(top, other.top)};
    }
    ScreenRect Hull(const ScreenRect& other) const {
        return {std::min(left, other.left), std::min(bottom, other.bottom), std::max(right, other.right),
                std::max(top, other.top)};
    }
    bool operator==(const ScreenRect&) const = default;
};

/// A view, in world space.
struct Camera {
    static constexpr int kMaxPlanes = 10;
    struct Plane {
        Point normal; // inwards
        float distance;
    };

    std::array<float, 16> worldToClip = {}; // by columns, as in OpenGL
    Point position = {};
    Box nearBounds = {};                       // around the position and the near plane's rectangle: where rays start
    std::array<Plane, kMaxPlanes> planes = {}; // those of the frustum, and any further clip planes
    int planeCount = 0;

    bool IsOrthographic() const { return worldToClip[3] == 0 && worldToClip[7] == 0 && worldToClip[11] == 0; }
    bool IsInsidePlanes(const Box& box) const; // no plane has all of it behind
    ScreenRect Project(const Box& box) const;  // around the part that is in front of the eye
    /// Whether any ray of the view can cross the plane at that coordinate of the axis, in that direction.
    bool LooksThrough(int axis, float coordinate, bool upwards) const;
};

} // namespace Occlusion
