#include "Runtime/Math/Geometry/Intersection.h"
#include <algorithm>
#include <bit>

float CalculateSqrDistanceToAABB(const Vector3f& point, const AABB& box) {
    Vector3f outside = Max(Vector3f(), Abs(point - box.center) - box.extent); // NaN counts as inside
    return SqrMagnitude(outside);
}

bool IntersectAABBAABB(const AABB& a, const AABB& b) {
    Vector3f apart = Abs(a.center - b.center), reach = a.extent + b.extent;
    return apart.x < reach.x && apart.y < reach.y && apart.z < reach.z;
}

bool IntersectAABBAABBInclusive(const AABB& a, const AABB& b) {
    Vector3f apart = Abs(a.center - b.center), reach = a.extent + b.extent;
    return apart.x <= reach.x && apart.y <= reach.y && apart.z <= reach.z;
}

bool IntersectAnyAABB(const MinMaxAABB& box, std::span<const AABB> boxes) {
    const AABB wanted(box);
    return std::any_of(boxes.begin(), boxes.end(),
                       [&](const AABB& each) { return IntersectAABBAABBInclusive(wanted, each); });
}

bool IntersectAABBSphere(const AABB& box, const Sphere& sphere) {
    return CalculateSqrDistanceToAABB(sphere.center, box) < sphere.radius * sphere.radius;
}

static bool IsBehind(const AABB& box, const Plane& plane) {
    return plane.GetDistance(box.center) + Dot(Abs(plane.normal), box.extent) < 0;
}

bool IntersectAABBPlanes(const AABB& box, std::span<const Plane> planes) {
    for (const Plane& plane : planes)
        if (IsBehind(box, plane)) return false;
    return true;
}

bool IntersectAABBPlanesMasked(const AABB& box, const Plane* planes, uint32_t mask) {
    for (; mask; mask &= mask - 1)
        if (IsBehind(box, planes[std::countr_zero(mask)])) return false;
    return true;
}

float DistanceBehindNearestPlane(const Vector3f& point, std::span<const Plane> planes) {
    float nearest = -std::numeric_limits<float>::infinity();
    for (const Plane& plane : planes) {
        float distance = plane.GetDistance(point);
        if (distance < 0) nearest = std::max(nearest, distance);
    }
    return std::isinf(nearest) ? 0 : -nearest;
}

bool IntersectRayAABB(const Ray& ray, const AABB& box, float& enter, float& exit) {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    float in = -infinity, out = infinity;
    for (auto axis : {&Vector3f::x, &Vector3f::y, &Vector3f::z}) {
        float inverse = 1 / (ray.direction.*axis);
        float toCenter = (box.center - ray.origin).*axis, extent = box.extent.*axis;
        if (std::isinf(inverse)) { // the ray is parallel to these two sides
            if (std::abs(toCenter) > extent) return false;
            continue;
        }
        float t1 = inverse * (toCenter + extent), t2 = inverse * (toCenter - extent);
        in = std::max(in, std::min(t1, t2));
        out = std::min(out, std::max(t1, t2));
        if (in > out || out < 0) return false;
    }
    enter = in;
    exit = out;
    return true;
}

bool IntersectRayAABB(const Ray& ray, const AABB& box, float& enter) {
    float exit;
    return IntersectRayAABB(ray, box, enter, exit);
}

bool IntersectRayTriangle(const Ray& ray, const Vector3f& a, const Vector3f& b, const Vector3f& c, float& t) {
    Vector3f e1 = b - a, e2 = c - a, p = Cross(ray.direction, e2);
    float determinant = Dot(e1, p);
    if (std::abs(determinant) < 0.000001f) return false;
    Vector3f s = ray.origin - a, q = Cross(s, e1);
    float u = Dot(s, p) / determinant, v = Dot(ray.direction, q) / determinant, distance = Dot(e2, q) / determinant;
    if (!(u >= 0 && u <= 1 && v >= 0 && u + v <= 1 && distance >= 0)) return false;
    t = distance;
    return true;
}

bool IntersectRayTriangle(const Ray& ray, const Vector3f& a, const Vector3f& b, const Vector3f& c) {
    float t;
    return IntersectRayTriangle(ray, a, b, c, t);
}

bool IntersectRayPlane(const Ray& ray, const Plane& plane, float& t) {
    float speed = Dot(plane.normal, ray.direction);
    if (std::abs(speed) < 0.000001f) return false;
    t = -plane.GetDistance(ray.origin) / speed;
    return t > 0;
}

bool IntersectSegmentPlane(const Vector3f& p0, const Vector3f& p1, const Plane& plane, Vector3f& point) {
    Ray ray{p0, p1 - p0};
    float t = -1;
    IntersectRayPlane(ray, plane, t); // rejects a start on the plane, which is a hit here
    if (!(t >= 0 && t <= 1)) return false;
    point = ray.GetPoint(t);
    return true;
}

float TriangleArea3D(const Vector3f& a, const Vector3f& b, const Vector3f& c) {
    return 0.5f * Magnitude(Cross(b - a, c - a));
}
