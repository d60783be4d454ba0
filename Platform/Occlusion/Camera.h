#pragma once
#include "Platform/Occlusion/Geometry.h"

namespace Occlusion {

/// A rectangle in normalised device coordinates, which cover the screen from -1 to 1. The default is empty.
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

/// A camera's view, in world space: what a Query starts from.
struct Camera {
    static constexpr int kMaxPlanes = 10;
    struct Plane { // points inside have Dot(normal, point) + distance >= 0
        Point normal;
        float distance;
    };

    std::array<float, 16> worldToClip = {}; // column-major
    Point position = {};
    Box nearBounds = {};                       // around the eye and the near plane's visible part
    std::array<Plane, kMaxPlanes> planes = {}; // the frustum's, then any further clip planes
    int planeCount = 0;

    bool IsOrthographic() const { return worldToClip[3] == 0 && worldToClip[7] == 0 && worldToClip[11] == 0; }
    bool IsInsidePlanes(const Box& box) const; // false if all of the box is behind one plane
    ScreenRect Project(const Box& box) const;  // bounds of what is in front of the eye; may be empty
    /// Whether any ray of the view can cross the plane at that coordinate of the axis, in that direction.
    bool LooksThrough(int axis, float coordinate, bool upwards) const;
};

} // namespace Occlusion
