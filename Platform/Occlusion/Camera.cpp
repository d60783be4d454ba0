#include "Platform/Occlusion/Camera.h"
#include <cmath>

namespace Occlusion {

bool Camera::IsInsidePlanes(const Box& box) const {
    return std::none_of(planes.begin(), planes.begin() + planeCount,
                        [&](const Plane& plane) { return box.GetMaxAlong(plane.normal) + plane.distance < 0; });
}

ScreenRect Camera::Project(const Box& box) const {
    constexpr float kMinW = 1e-4f; // edges are clipped at this clip-space w, just in front of the eye
    struct ClipPoint {
        float x, y, w;
    } corners[8];
    for (int i = 0; i < 8; ++i) { // bit n of i chooses between the box's minimum and maximum on axis n
        const Point p = {(i & 1 ? box.max : box.min)[0], (i & 2 ? box.max : box.min)[1],
                         (i & 4 ? box.max : box.min)[2]};
        auto row = [&](int r) {
            return Dot({worldToClip[r], worldToClip[r + 4], worldToClip[r + 8]}, p) + worldToClip[r + 12];
        };
        corners[i] = {row(0), row(1), row(3)};
        if (!std::isfinite(corners[i].x + corners[i].y + corners[i].w)) return ScreenRect::Whole();
    }

    ScreenRect rect = {INFINITY, INFINITY, -INFINITY, -INFINITY};
    auto add = [&](float x, float y) { rect = rect.Hull({x, y, x, y}); };
    for (int i = 0; i < 8; ++i) {
        const ClipPoint& front = corners[i];
        if (front.w < kMinW) continue;
        add(front.x / front.w, front.y / front.w);
        for (int axisBit : {1, 2, 4}) {
            const ClipPoint& other = corners[i ^ axisBit];
            if (other.w >= kMinW) continue;
            const float t = (front.w - kMinW) / (front.w - other.w);
            add(std::lerp(front.x, other.x, t) / kMinW, std::lerp(front.y, other.y, t) / kMinW);
        }
    }
    return rect;
}

bool Camera::LooksThrough(int axis, float coordinate, bool upwards) const {
    // The parallel rays of an orthographic view all point to where clip-space depth grows.
    const float way = IsOrthographic() ? worldToClip[size_t(2 + 4 * axis)] : coordinate - position[size_t(axis)];
    return upwards ? way >= 0 : way <= 0;
}

} // namespace Occlusion
