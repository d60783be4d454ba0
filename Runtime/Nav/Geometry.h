#pragma once
#include "Runtime/Math/Vector3.h"
#include <cfloat>
#include <span>

// y is up, and "2D" is the x/z plane. Polygons are convex and run clockwise as seen from above.
namespace Nav {

using Outline = std::span<const Vector3f>;

constexpr float square(float value) { return value * value; }
constexpr Vector3f flatten(const Vector3f& v) { return {v.x, 0, v.z}; }
constexpr float dot2D(const Vector3f& a, const Vector3f& b) { return a.x * b.x + a.z * b.z; }
/// Positive when b points to the right of a.
constexpr float cross2D(const Vector3f& a, const Vector3f& b) { return a.z * b.x - a.x * b.z; }
/// Twice the signed area; positive for a clockwise triangle.
constexpr float area2(const Vector3f& a, const Vector3f& b, const Vector3f& c) { return cross2D(b - a, c - a); }
constexpr float sqrDistance(const Vector3f& a, const Vector3f& b) { return SqrMagnitude(b - a); }
constexpr float sqrDistance2D(const Vector3f& a, const Vector3f& b) { return dot2D(b - a, b - a); }
inline float distance(const Vector3f& a, const Vector3f& b) { return std::sqrt(sqrDistance(a, b)); }
inline float distance2D(const Vector3f& a, const Vector3f& b) { return std::sqrt(sqrDistance2D(a, b)); }
/// Unlike Lerp it keeps a coordinate exactly where a and b agree in it.
constexpr Vector3f pointAlong(const Vector3f& a, const Vector3f& b, float t) { return a + (b - a) * t; }
/// The direction of v in 2D, of length 1. Zero if v has none.
inline Vector3f direction2D(const Vector3f& v) {
    const float length = std::sqrt(dot2D(v, v));
    return length > 0 ? flatten(v) / length : Vector3f();
}

struct SegmentDistance {
    float squared;
    float t; // where the nearest point lies: 0 at the segment's start, 1 at its end
};
inline SegmentDistance distanceToSegment2D(const Vector3f& p, const Vector3f& a, const Vector3f& b) {
    const Vector3f edge = b - a;
    const float sqrLength = dot2D(edge, edge);
    const float t = sqrLength > 0 ? std::clamp(dot2D(edge, p - a) / sqrLength, 0.f, 1.f) : 0;
    return {sqrDistance2D(a + edge * t, p), t};
}

Vector3f closestPointOnTriangle(const Vector3f& p, const Vector3f& a, const Vector3f& b, const Vector3f& c);
/// Returns false, and leaves the height as it was, if p lies outside the triangle in 2D.
bool heightOnTriangle(const Vector3f& p, const Vector3f& a, const Vector3f& b, const Vector3f& c, float& height);

bool isInsideConvex2D(const Vector3f& p, Outline polygon); // the outline counts as inside
/// p itself when it is inside, else the nearest point of the outline, with that edge's height.
Vector3f clampToPolygon2D(const Vector3f& p, Outline polygon);
bool polygonsOverlap2D(Outline a, Outline b); // separating axis test; touching is no overlap

struct SegmentClip {
    bool hit = false;
    float tMin = 0, tMax = 1;
    int leavingEdge = -1; // -1 if the segment ends inside
};
/// Cyrus-Beck clipping.
SegmentClip clipSegment2D(const Vector3f& from, const Vector3f& to, Outline polygon);

} // namespace Nav
