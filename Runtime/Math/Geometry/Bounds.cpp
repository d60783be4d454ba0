#include "Runtime/Math/Geometry/Bounds.h"

/// Half the size of the bounds of a rotated box, whose axes become x, y and z.
static Vector3f TurnExtent(const Vector3f& extent, const Vector3f& x, const Vector3f& y, const Vector3f& z) {
    return Abs(x * extent.x) + Abs(y * extent.y) + Abs(z * extent.z);
}

AABB TransformAABB(const AABB& box, const Matrix4x4f& m) {
    return {m.TransformPoint(box.center), TurnExtent(box.extent, m.GetAxis(0), m.GetAxis(1), m.GetAxis(2))};
}

AABB TransformAABBByCorners(const AABB& box, const Matrix4x4f& matrix) {
    // The lowest corner is the sum of the lowest terms, since rounding is monotonic.
    const Vector3f low = box.GetMin(), high = box.GetMax();
    const auto least = [&](int axis) {
        return Min(matrix.GetAxis(axis) * low[axis], matrix.GetAxis(axis) * high[axis]);
    };
    const auto most = [&](int axis) {
        return Max(matrix.GetAxis(axis) * low[axis], matrix.GetAxis(axis) * high[axis]);
    };
    return AABB(MinMaxAABB(least(0) + least(1) + least(2) + matrix.GetPosition(),
                           most(0) + most(1) + most(2) + matrix.GetPosition()));
}

AABB TransformAABBByTR(const AABB& box, const Vector3f& position, const Quaternionf& rotation) {
    Matrix3x3f r;
    QuaternionToMatrix3x3(rotation, r);
    return {r.TransformVector(box.center) + position,
            TurnExtent(box.extent, r.GetColumn(0), r.GetColumn(1), r.GetColumn(2))};
}

AABB InverseTransformAABBByTR(const AABB& box, const Vector3f& position, const Quaternionf& rotation) {
    return TransformAABBByTR({box.center - position, box.extent}, {}, Conjugate(rotation));
}

MinMaxAABB ComputeSegmentBounds(std::span<const LineSegment> segments) {
    MinMaxAABB bounds;
    for (const LineSegment& segment : segments) {
        bounds.Encapsulate(segment.start);
        bounds.Encapsulate(segment.end);
    }
    return bounds;
}
