#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Matrix4x4.h"
#include <span>

/// The bounds of the transformed box. The matrix's last row is ignored.
AABB TransformAABB(const AABB& box, const Matrix4x4f& matrix);
/// Like TransformAABB, but rounds as if each of the eight corners were transformed.
AABB TransformAABBByCorners(const AABB& box, const Matrix4x4f& matrix);
AABB TransformAABBByTR(const AABB& box, const Vector3f& position, const Quaternionf& rotation);
AABB InverseTransformAABBByTR(const AABB& box, const Vector3f& position, const Quaternionf& rotation);

struct LineSegment {
    Vector3f start, end;
    float width = 0; // the segment's bounds ignore it
};
MinMaxAABB ComputeSegmentBounds(std::span<const LineSegment> segments);
