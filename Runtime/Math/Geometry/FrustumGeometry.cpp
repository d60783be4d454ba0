#include "Runtime/Math/Geometry/FrustumGeometry.h"
#include "Runtime/Math/Geometry/AABB.h"

FrustumPoints GetFrustumPoints(const Matrix4x4f& inverseViewProjection) {
    FrustumPoints points = MinMaxAABB({-1, -1, -1}, {1, 1, 1}).GetVertices();
    for (Vector3f& point : points) point = inverseViewProjection.ProjectPoint(point);
    return points;
}

FrustumPoints GetFrustumSlicePoints(const FrustumPoints& frustum, float near, float far) {
    FrustumPoints slice;
    for (int i = 0; i < 4; ++i) {
        slice[i] = Lerp(frustum[i], frustum[i + 4], near);
        slice[i + 4] = Lerp(frustum[i], frustum[i + 4], far);
    }
    return slice;
}

Sphere CalculateFrustumBoundingSphere(const FrustumPoints& frustum) {
    // By symmetry, opposite corners of the near and the far side stand for all eight. Often the sphere around one pair
    // contains the other pair too.
    const Vector3f &near0 = frustum[0], &near1 = frustum[3], &far0 = frustum[5], &far1 = frustum[7];
    auto around = [](const Vector3f& a, const Vector3f& b, const Vector3f& c, const Vector3f& d, Sphere& sphere) {
        sphere.center = (a + b) / 2;
        float sqrRadius = SqrMagnitude(a - sphere.center);
        sphere.radius = std::sqrt(sqrRadius);
        return SqrMagnitude(c - sphere.center) <= sqrRadius && SqrMagnitude(d - sphere.center) <= sqrRadius;
    };
    Sphere sphere;
    if (around(far0, far1, near0, near1, sphere) || around(near0, near1, far0, far1, sphere)) return sphere;
    return CalculateSphereFrom4Points(near0, near1, far0, far1);
}

Sphere CalculateSphereFrom4Points(const Vector3f& a, const Vector3f& b, const Vector3f& c, const Vector3f& d) {
    Vector4f x{a.x, b.x, c.x, d.x}, y{a.y, b.y, c.y, d.y}, z{a.z, b.z, c.z, d.z}, one{1, 1, 1, 1};
    Vector4f square{SqrMagnitude(a), SqrMagnitude(b), SqrMagnitude(c), SqrMagnitude(d)};
    auto determinant = [](const Vector4f& p, const Vector4f& q, const Vector4f& r, const Vector4f& s) {
        return float(Matrix4x4f(p.x, p.y, p.z, p.w, q.x, q.y, q.z, q.w, r.x, r.y, r.z, r.w, s.x, s.y, s.z, s.w)
                         .GetDeterminant());
    };
    float volume = determinant(x, y, z, one);
    Vector3f center{determinant(square, y, z, one), determinant(x, square, z, one), determinant(x, y, square, one)};
    center = center * 0.5f / volume;
    return {center, std::sqrt(SqrMagnitude(center) - determinant(square, x, y, z) / volume)};
}

std::array<Vector3f, 5> GetSpotLightPyramidPoints(const Matrix4x4f& light, float range, float cotangent) {
    float half = range / cotangent;
    return {light.GetPosition(), light.TransformPoint({-half, -half, range}),
            light.TransformPoint({half, -half, range}), light.TransformPoint({half, half, range}),
            light.TransformPoint({-half, half, range})};
}
