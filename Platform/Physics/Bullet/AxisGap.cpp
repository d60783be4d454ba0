#include "Platform/Physics/Bullet/AxisGap.h"
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

namespace PhysicsKit {

static btVector3 Clamp(const btVector3& point, const btVector3& halfExtents) {
    btVector3 clamped = point;
    clamped.setMax(-halfExtents);
    clamped.setMin(halfExtents);
    return clamped;
}

/// The squared distance to a box grows by this along a segment (times two). It never falls on the way, and is linear
/// between the planes of the box's faces.
static float GetGrowth(const btVector3& point, const btVector3& way, const btVector3& halfExtents) {
    return (point - Clamp(point, halfExtents)).dot(way);
}

static AxisGap FindBoxGap(const btVector3& from, const btVector3& to, const btVector3& halfExtents) {
    const btVector3 way = to - from;
    const auto getGrowth = [&](float part) { return GetGrowth(from + way * part, way, halfExtents); };
    float low = 0, high = 1; // the closest point lies between these parts of the way
    if (getGrowth(low) >= 0) high = low;
    if (getGrowth(high) <= 0) low = high;
    for (int axis = 0; axis < 3; ++axis)
        for (const float face : {-halfExtents[axis], halfExtents[axis]})
            if (const float part = (face - from[axis]) / way[axis]; low < part && part < high)
                (getGrowth(part) < 0 ? low : high) = part;
    const float before = getGrowth(low), after = getGrowth(high);
    const btVector3 nearest = from + way * (after > before ? low + (high - low) * before / (before - after) : low);
    return {nearest, Clamp(nearest, halfExtents)};
}

static float Limit(float part) { return std::clamp(part, 0.0f, 1.0f); }

static AxisGap FindEdgeGap(const btVector3& from, const btVector3& to, const btVector3& start, const btVector3& end) {
    const btVector3 way = to - from, edge = end - start, offset = from - start;
    const float wayWay = way.length2(), edgeEdge = edge.length2(), wayEdge = way.dot(edge);
    const float determinant = wayWay * edgeEdge - wayEdge * wayEdge;
    const float alongEdge = edge.dot(offset), alongWay = way.dot(offset);
    constexpr float kParallel = 1e-6f; // squared sine of the angle
    float part = 0;
    if (determinant > kParallel * wayWay * edgeEdge)
        part = Limit((wayEdge * alongEdge - edgeEdge * alongWay) / determinant);
    const float edgePart = edgeEdge > 0 ? Limit((alongEdge + part * wayEdge) / edgeEdge) : 0;
    if (wayWay > 0) part = Limit((edgePart * wayEdge - alongWay) / wayWay);
    return {from + way * part, start + edge * edgePart};
}

/// The closest points are an end of the segment and one inside the triangle, or they lie on one of its edges.
static bool FindTriangleGap(const btVector3& from, const btVector3& to, const btVector3 corners[3], AxisGap& gap) {
    const btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    const auto isAboveTriangle = [&](const btVector3& point) {
        for (int i = 0; i < 3; ++i)
            if (normal.cross(corners[(i + 1) % 3] - corners[i]).dot(point - corners[i]) < 0) return false;
        return true;
    };
    const float heights[] = {normal.dot(from - corners[0]), normal.dot(to - corners[0])};
    const bool crossesPlane = heights[0] * heights[1] < 0;
    if (crossesPlane && isAboveTriangle(from.lerp(to, heights[0] / (heights[0] - heights[1])))) return false;

    float nearest = std::numeric_limits<float>::infinity();
    const auto keepNearest = [&](const AxisGap& other) {
        const float distance = (other.onAxis - other.onCore).length2();
        if (distance >= nearest) return;
        nearest = distance;
        gap = other;
    };
    if (normal.length2() > 0)
        for (const btVector3& end : {from, to})
            if (isAboveTriangle(end))
                keepNearest({end, end - normal * (normal.dot(end - corners[0]) / normal.length2())});
    for (int i = 0; i < 3; ++i) keepNearest(FindEdgeGap(from, to, corners[i], corners[(i + 1) % 3]));
    return true;
}

bool FindAxisGap(const btVector3& from, const btVector3& to, const btConvexShape& shape, AxisGap& gap) {
    btVector3 halfExtents = ZeroVector();
    switch (shape.getShapeType()) {
    case TRIANGLE_SHAPE_PROXYTYPE:
        if (!FindTriangleGap(from, to, static_cast<const btTriangleShape&>(shape).m_vertices1, gap)) return false;
        return gap.onAxis != gap.onCore;
    case BOX_SHAPE_PROXYTYPE: halfExtents = static_cast<const btBoxShape&>(shape).getHalfExtentsWithoutMargin(); break;
    case CAPSULE_SHAPE_PROXYTYPE: {
        const auto& capsule = static_cast<const btCapsuleShape&>(shape);
        halfExtents[capsule.getUpAxis()] = capsule.getHalfHeight();
        break;
    }
    case SPHERE_SHAPE_PROXYTYPE: break;
    default: return false;
    }
    gap = FindBoxGap(from, to, halfExtents);
    return gap.onAxis != gap.onCore;
}

} // namespace PhysicsKit
