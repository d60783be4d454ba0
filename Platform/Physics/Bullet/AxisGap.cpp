#include "Platform/Physics/Bullet/AxisGap.h"
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <span>

namespace PhysicsKit {

/// Segments this close to a core, in metres, count as meeting it: the way between the two has no clear direction.
static constexpr float kMinGap = 1e-4f;

namespace {
struct ClosestPoints {
    btVector3 onAxis, onCore;
};
} // namespace

/// The squared distance between a box and a point on the segment is convex, so its derivative never falls on the way.
/// It is linear between the planes of the box's faces. The closest point is where it passes zero.
static ClosestPoints FindClosestToBox(const btVector3& from, const btVector3& to, const btVector3& halfExtents) {
    const btVector3 way = to - from;
    const auto getHalfDerivative = [&](float part) {
        const btVector3 point = from + way * part;
        return (point - ClampToBox(point, halfExtents)).dot(way);
    };
    float low = 0, high = 1; // the closest point lies between these parts of the way
    if (getHalfDerivative(low) >= 0) high = low;
    if (getHalfDerivative(high) <= 0) low = high;
    for (int axis = 0; axis < 3; ++axis)
        for (const float face : {-halfExtents[axis], halfExtents[axis]}) {
            const float part = (face - from[axis]) / way[axis]; // infinite or NaN if the segment never meets the plane
            const bool isBetween = low < part && part < high;
            if (!isBetween) continue;
            if (getHalfDerivative(part) < 0)
                low = part;
            else
                high = part;
        }
    const float before = getHalfDerivative(low), after = getHalfDerivative(high);
    if (after > before) low += (high - low) * before / (before - after);
    const btVector3 nearest = from + way * low;
    return {nearest, ClampToBox(nearest, halfExtents)};
}

static float LimitToSegment(float part) { return std::clamp(part, 0.0f, 1.0f); }

/// Finds the closest points of the two lines, and limits each to its segment.
static ClosestPoints FindClosestToEdge(const btVector3& from, const btVector3& to, const btVector3& start,
                                       const btVector3& end) {
    const btVector3 way = to - from, edge = end - start, offset = from - start;
    const float wayWay = way.length2(), edgeEdge = edge.length2(), wayEdge = way.dot(edge);
    const float determinant = wayWay * edgeEdge - wayEdge * wayEdge;
    const float alongEdge = edge.dot(offset), alongWay = way.dot(offset);
    constexpr float kParallel = 1e-6f; // squared sine of the angle
    float part = 0;
    if (determinant > kParallel * wayWay * edgeEdge)
        part = LimitToSegment((wayEdge * alongEdge - edgeEdge * alongWay) / determinant);
    const float edgePart = edgeEdge > 0 ? LimitToSegment((alongEdge + part * wayEdge) / edgeEdge) : 0;
    if (wayWay > 0) part = LimitToSegment((edgePart * wayEdge - alongWay) / wayWay);
    return {from + way * part, start + edge * edgePart};
}

/// The segment crosses the triangle, or one of its ends is closest to a point inside it, or the closest points lie on
/// an edge.
static ClosestPoints FindClosestToTriangle(const btVector3& from, const btVector3& to, const btVector3 corners[3]) {
    const btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    const auto isAboveTriangle = [&](const btVector3& point) {
        for (int i = 0; i < 3; ++i)
            if (normal.cross(corners[(i + 1) % 3] - corners[i]).dot(point - corners[i]) < 0) return false;
        return true;
    };
    const float heights[] = {normal.dot(from - corners[0]), normal.dot(to - corners[0])};
    if (heights[0] * heights[1] < 0) {
        const btVector3 crossing = from.lerp(to, heights[0] / (heights[0] - heights[1]));
        if (isAboveTriangle(crossing)) return {crossing, crossing};
    }

    ClosestPoints closest;
    float nearest = std::numeric_limits<float>::infinity();
    const auto keepNearest = [&](const ClosestPoints& other) {
        const float distance = (other.onAxis - other.onCore).length2();
        if (distance >= nearest) return;
        nearest = distance;
        closest = other;
    };
    if (normal.length2() > 0)
        for (const btVector3& end : {from, to})
            if (isAboveTriangle(end))
                keepNearest({end, end - normal * (normal.dot(end - corners[0]) / normal.length2())});
    for (int i = 0; i < 3; ++i) keepNearest(FindClosestToEdge(from, to, corners[i], corners[(i + 1) % 3]));
    return closest;
}

/// By the separating axis theorem, the shortest way out of a core leads along the normal of a face, or at right angles
/// to an edge and the segment. `getReach(direction)` is how far the core reaches that way.
template <class FindClosest, class GetReach>
static Gap FindCoreGap(const btVector3& from, const btVector3& to, std::span<const btVector3> faces,
                       std::span<const btVector3> edges, FindClosest findClosest, GetReach getReach) {
    const ClosestPoints closest = findClosest(from, to);
    const btVector3 way = closest.onAxis - closest.onCore;
    const float length = way.length();
    if (length > kMinGap) return {closest.onCore, way / length, length};

    btVector3 normal;
    float depth = std::numeric_limits<float>::infinity();
    const auto keepShortest = [&](const btVector3& direction) {
        if (direction.length2() < std::numeric_limits<float>::min()) return; // the segment is a point, or parallel
        const btVector3 unit = direction.normalized();
        for (const btVector3& out : {unit, -unit}) {
            const float wayOut = getReach(out) - std::min(out.dot(from), out.dot(to));
            if (wayOut >= depth) continue;
            depth = wayOut;
            normal = out;
        }
    };
    keepShortest({0, 1, 0}); // any direction leads out, even of a triangle without an area
    for (const btVector3& face : faces) keepShortest(face);
    for (const btVector3& edge : edges) keepShortest(edge.cross(to - from));
    return {findClosest(from + normal * depth, to + normal * depth).onCore, normal, -depth};
}

static Gap FindBoxGap(const btVector3& from, const btVector3& to, const btVector3& halfExtents) {
    const btVector3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    return FindCoreGap(
        from, to, axes, axes,
        [&](const btVector3& start, const btVector3& end) { return FindClosestToBox(start, end, halfExtents); },
        [&](const btVector3& direction) { return halfExtents.dot(direction.absolute()); });
}

static Gap FindTriangleGap(const btVector3& from, const btVector3& to, const btVector3 corners[3]) {
    const btVector3 edges[] = {corners[1] - corners[0], corners[2] - corners[1], corners[0] - corners[2]};
    const btVector3 face = edges[0].cross(edges[1]);
    return FindCoreGap(
        from, to, {&face, 1}, edges,
        [&](const btVector3& start, const btVector3& end) { return FindClosestToTriangle(start, end, corners); },
        [&](const btVector3& direction) {
            return std::max({direction.dot(corners[0]), direction.dot(corners[1]), direction.dot(corners[2])});
        });
}

bool FindAxisGap(const btVector3& from, const btVector3& to, const btConvexShape& shape, Gap& gap) {
    switch (shape.getShapeType()) {
    case SPHERE_SHAPE_PROXYTYPE: gap = FindBoxGap(from, to, ZeroVector()); return true;
    case CAPSULE_SHAPE_PROXYTYPE:
        gap = FindBoxGap(from, to, {0, static_cast<const btCapsuleShape&>(shape).getHalfHeight(), 0});
        return true;
    case BOX_SHAPE_PROXYTYPE:
        gap = FindBoxGap(from, to, static_cast<const btBoxShape&>(shape).getHalfExtentsWithoutMargin());
        return true;
    case TRIANGLE_SHAPE_PROXYTYPE:
        gap = FindTriangleGap(from, to, static_cast<const btTriangleShape&>(shape).m_vertices1);
        return true;
    default: return false;
    }
}

} // namespace PhysicsKit
