#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Matrix4x4.h"

/// Where a renderer is, in the form that the render loops draw with.
struct TransformInfo {
    Matrix4x4f worldMatrix; // without a non-uniform scale, which the renderer bakes into its vertices
    AABB worldAABB;
    AABB localAABB;         // in the space that worldMatrix starts from
    float inverseScale = 1; // 1 / uniform scale; not finite for a renderer scaled to zero
    int transformType = 0;  // TransformType
};
