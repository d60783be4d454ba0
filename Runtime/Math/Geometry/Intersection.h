#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Geometry/Ray.h"
#include "Runtime/Math/Geometry/Sphere.h"
#include <span>

// Out parameters are written only when the answer is true, unless said otherwise.

float CalculateSqrDistanceToAABB(const Vector3f& point, const AABB& box); // 0 if the point is inside

bool IntersectAABBAABB(const AABB& a, const AABB& b);                      // false if they only touch
bool IntersectAABBAABBInclusive(const AABB& a, const AABB& b);             // true if they touch
bool IntersectAnyAABB(const MinMaxAABB& box, std::span<const AABB> boxes); // true if one touches the box
bool IntersectAABBSphere(const AABB& box, const Sphere& sphere);

/// False if the box lies completely behind one of the planes.
bool IntersectAABBPlanes(const AABB& box, std::span<const Plane> planes);
bool IntersectAABBPlanesMasked(const AABB& box, const Plane* planes, uint32_t mask); // tests plane i if bit i is set
inline bool IntersectAABBFrustum(const AABB& box, std::span<const Plane, 6> planes) {
    return IntersectAABBPlanes(box, planes);
}
/// Distance to the nearest of the planes that the point lies behind, or 0 if it is in front of all.
float DistanceBehindNearestPlane(const Vector3f& point, std::span<const Plane> planes);

/// Distances are multiples of the ray's direction. From inside the box, `enter` is negative.
bool IntersectRayAABB(const Ray& ray, const AABB& box, float& enter, float& exit);
bool IntersectRayAABB(const Ray& ray, const AABB& box, float& enter);
bool IntersectRayTriangle(const Ray& ray, const Vector3f& a, const Vector3f& b, const Vector3f& c, float& t);
bool IntersectRayTriangle(const Ray& ray, const Vector3f& a, const Vector3f& b, const Vector3f& c); // hits either side
/// t is written also for a plane behind the origin, unless the ray runs along the plane.
bool IntersectRayPlane(const Ray& ray, const Plane& plane, float& t);
bool IntersectSegmentPlane(const Vector3f& p0, const Vector3f& p1, const Plane& plane, Vector3f& point);

float TriangleArea3D(const Vector3f& a, const Vector3f& b, const Vector3f& c);
