#pragma once
#include "ScriptApi/Object/Transform.h"
#include <array>

namespace UlmarEngine::Brix {

using Corners = std::array<Vector3, 4>; ///< a rectangle's bottom left, top left, top right, bottom right
using Sides = std::array<Vector3, 4>;   ///< the midpoints of its left, top, right, bottom edge

// A Vector4 of edges holds left, bottom, right, top.
inline Corners CornersOf(const Vector4& edges, float z = 0) {
    const auto [left, bottom, right, top] = edges;
    return {{{left, bottom, z}, {left, top, z}, {right, top, z}, {right, bottom, z}}};
}
inline Sides SidesOf(const Vector4& edges, float z = 0) {
    const auto [left, bottom, right, top] = edges;
    const float x = (left + right) * 0.5f, y = (bottom + top) * 0.5f;
    return {{{left, y, z}, {x, top, z}, {right, y, z}, {x, bottom, z}}};
}

inline Corners ToWorld(Corners points, const Ref<Transform>& from) {
    for (Vector3& point : points) point = from->TransformPoint(point);
    return points;
}
/// Without a transform the points stay in world space.
inline Corners ToLocal(Corners worldPoints, const Ref<Transform>& relativeTo) {
    if (relativeTo)
        for (Vector3& point : worldPoints) point = relativeTo->InverseTransformPoint(point);
    return worldPoints;
}

} // namespace UlmarEngine::Brix
