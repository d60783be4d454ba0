/*
 * Provides the points and axis-aligned boxes that the occlusion code calculates with. Most box
 * tests build on Intersection or on comparing bounds: boxes that share just a face still touch,
 * while HasVolume demands a real overlap.
 */
#pragma once
#include <algorithm>
#include <array>

namespace Occlusion {

using Point = std::array<float, 3>;

inline float Dot(const Point& a, const Point& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

/// An axis-aligned box. It may be flat.
struct Box {
    // Not set by default. A box made with {} is the origin, which Add would then keep inside, so
    // start from a box that already means something.
    Point min, max;

    void Add(const Point& point) {
        for (int axis = 0; axis < 3; ++axis) {
            min[axis] = std::min(min[axis], point[axis]);
            max[axis] = std::max(max[axis], point[axis]);
        }
    }
    Box Grown(float margin) const {
        return {{min[0] - margin, min[1] - margin, min[2] - margin},
                {max[0] + margin, max[1] + margin, max[2] + margin}};
    }
    /// The overlap, which is not IsValid() if the boxes are apart.
    Box Intersection(const Box& other) const {
        Box both;
        for (int axis = 0; axis < 3; ++axis) {
            both.min[axis] = std::max(min[axis], other.min[axis]);
            both.max[axis] = std::min(max[axis], other.max[axis]);
        }
        return both;
    }

    // A NaN makes the comparison false, so such a box is not valid.
    bool IsValid() const { return min[0] <= max[0] && min[1] <= max[1] && min[2] <= max[2]; }
    bool HasVolume() const { return min[0] < max[0] && min[1] < max[1] && min[2] < max[2]; }
    bool Touches(const Box& other) const { return Intersection(other).IsValid(); }
    bool Contains(const Box& other) const {
        for (int axis = 0; axis < 3; ++axis)
            if (!(min[axis] <= other.min[axis] && other.max[axis] <= max[axis])) return false;
        return true;
    }

    // The extremes of Dot(direction, p) over all points p of the box.
    float GetMaxAlong(const Point& direction) const {
        // Takes the bound that adds more on each axis. For direction (1, -2, 0) and a box from 0
        // to 3 on all axes this is (3, 0, 3), which gives 3.
        return Dot(direction, {direction[0] < 0 ? min[0] : max[0], direction[1] < 0 ? min[1] : max[1],
                               direction[2] < 0 ? min[2] : max[2]});
    }
    float GetMinAlong(const Point& direction) const {
        return -GetMaxAlong({-direction[0], -direction[1], -direction[2]});
    }
};

} // namespace Occlusion
