/*
 * Casts rays by walking from polygon to polygon in 2D, with polygonAcross finding the neighbour
 * behind the edge where the ray leaves. castRay clips the segment to the polygons, records those
 * it crosses and stops at an edge with no open ground behind it. castRayWithCost takes its edges
 * from findExit, which accepts any valid neighbour, then applies the filter itself and adds up the
 * cost of the way.
 */
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Query/NavMeshQuery.h"

namespace Nav {

static constexpr int kMostRaySteps = 16384; // polygons that overlap could lead a ray in circles

static bool covers(const PolyLink& link, const Vector3f& a, const Vector3f& b, const Vector3f& crossing) {
    if (link.coversWholeEdge()) return true;
    if (link.side % 2) return false;
    // A partial link is compared along the side it lies on. If the edge's z runs from 0 to 10 and
    // the fractions are 0.25 and 0.5, the link covers 2.5 to 5, so a crossing at z = 4 passes.
    const float Vector3f::*along = facesAlongX(link.side) ? &Vector3f::z : &Vector3f::x;
    const float from = pointAlong(a, b, PolyLink::fraction(link.rangeMin)).*along;
    const float to = pointAlong(a, b, PolyLink::fraction(link.rangeMax)).*along;
    return crossing.*along >= std::min(from, to) && crossing.*along <= std::max(from, to);
}

/// The accepted polygon that lies across the edge at that point; 0 for a wall.
static PolyHandle polygonAcross(const Element& from, int edge, const Vector3f& crossing, auto accepts) {
    const Vector3f& a = from.tile->corner(*from.polygon, edge);
    const Vector3f& b = from.tile->corner(*from.polygon, from.polygon->nextCorner(edge));
    for (const PolyLink& link : from.ownLinks())
        if (link.edge == edge && covers(link, a, b, crossing) && accepts(link.target)) return link.target;
    return 0;
}

// An edge running from z = 0 to z = 4 gives +x, so this points inward only if the corners go round
// with the inside on that hand.
static Vector3f inwardNormal(const Vector3f& a, const Vector3f& b) { return direction2D({b.z - a.z, 0, a.x - b.x}); }

Result NavMeshQuery::castRay(PolyHandle start, const Vector3f& startPos, const Vector3f& endPos,
                             const QueryFilter& filter, std::span<PolyHandle> path, RayHit& hit) const {
    // The point keeps the caller's value unless a wall is hit.
    hit = {.point = hit.point, .normal = {}};
    if (!m_Mesh.isHandleValid(start)) return kBadArgument;
    const auto isOpenGround = [&](PolyHandle handle) {
        const Element element = m_Mesh.resolveHandle(handle);
        return filter.passes(element.flags()) && !element.isConnector();
    };

    Result status = NAV_RESULT_OK;
    PolyHandle current = start;
    for (int step = 0; current && step < kMostRaySteps; ++step) {
        const Element element = m_Mesh.resolveHandle(current);
        const PolygonCorners corners = element.tile->cornersOf(*element.polygon);
        const SegmentClip clip = clipSegment2D(startPos, endPos, corners);
        if (!clip.hit && clip.leavingEdge >= 0) break;

        hit.t = std::max(hit.t, clip.tMax);
        if (size_t(hit.pathCount) < path.size())
            path[hit.pathCount++] = current;
        else
            status |= NAV_BUFFER_FULL;
        if (clip.leavingEdge < 0) {
            // Tells the caller that the segment ended before any wall.
            hit.t = FLT_MAX;
            break;
        }

        current = polygonAcross(element, clip.leavingEdge, pointAlong(startPos, endPos, clip.tMax), isOpenGround);
        if (current) continue;
        const Vector3f &a = corners[clip.leavingEdge], &b = corners[element.polygon->nextCorner(clip.leavingEdge)];
        hit.normal = inwardNormal(a, b);
        hit.point = pointAlong(startPos, endPos, hit.t);
        // The segment may pass above or below the ground, so the height is taken from the wall's
        // edge.
        hit.point.y = pointAlong(a, b, distanceToSegment2D(hit.point, a, b).t).y;
    }
    return status;
}

namespace {
struct Exit {
    float t = 1;
    PolyHandle next = 0;
    Vector3f from, to; // the ends of the edge
};

/// Where the ray's line leaves the polygon. Through a corner, an edge with a neighbour wins.
Exit findExit(const NavMesh& mesh, const Element& element, const Vector3f& startPos, const Vector3f& endPos) {
    constexpr float kOnLine = 0.0001f;
    const Vector3f ray = endPos - startPos;
    const PolygonCorners corners = element.tile->cornersOf(*element.polygon);
    Exit exit;
    for (int i = 0, j = corners.count - 1; i < corners.count; j = i++) {
        const Vector3f a = corners[j] - startPos, b = corners[i] - startPos;
        const float sideA = cross2D(a, ray), sideB = cross2D(b, ray);
        // A corner on the line counts for both of its edges, but an edge along the ray doesn't
        // count, which also keeps sideA - sideB above zero for the division.
        if (!(sideA > kOnLine && sideB <= 0) && !(sideA >= 0 && sideB < -kOnLine)) continue;
        // For a ray of length 10 along x and an edge crossing it at x = 4, sides of 10 and -10 and
        // dot products of 40 give 800 / 20 / 100 = 0.4.
        const float t = (sideA * dot2D(ray, b) - sideB * dot2D(ray, a)) / (sideA - sideB) / dot2D(ray, ray);
        if (!(t < exit.t || (t == exit.t && !exit.next))) continue;
        const auto exists = [&](PolyHandle handle) { return mesh.isHandleValid(handle); };
        exit = {t, polygonAcross(element, j, pointAlong(startPos, endPos, t), exists), corners[j], corners[i]};
    }
    return exit;
}
} // namespace

Result NavMeshQuery::castRayWithCost(PolyHandle start, const Vector3f& startPos, const Vector3f& endPos,
                                     const QueryFilter& filter, CostedRayHit& hit, bool wantsHeight) const {
    constexpr float kAtEnd = 0.9999f;
    hit = {};
    if (!m_Mesh.isHandleValid(start)) return kBadArgument;

    const float length = distance2D(startPos, endPos);
    PolyHandle lastWalked = 0;
    Exit exit;
    exit.next = start;
    for (int step = 0; exit.next && step < kMostRaySteps; ++step) {
        const Element element = m_Mesh.resolveHandle(exit.next);
        if (!filter.passes(element.flags())) {
            // These are the flags of the polygon that blocks the ray, which couldn't be reported
            // if findExit filtered its neighbours.
            hit.flags = element.flags();
            hit.cost = FLT_MAX;
            break;
        }
        lastWalked = exit.next;
        exit = findExit(m_Mesh, element, startPos, endPos);
        // Needs the old hit.t, so it comes before the update: a length of 20 from t = 0.25 to 0.75
        // at a cost of 2 adds 20.
        hit.cost += length * (exit.t - hit.t) * filter.costPerArea[element.polygon->area()];
        hit.t = std::max(0.f, exit.t);
        if (exit.t > kAtEnd) {
            hit.t = 1;
            hit.flags = element.flags();
            break;
        }
    }

    // The exact comparison works because reaching the end sets t to 1. Otherwise exit still holds
    // the edge where the last polygon was left, even if the filter refused the next one.
    if (hit.t != 1) hit.normal = inwardNormal(exit.from, exit.to);
    const Vector3f stop = pointAlong(startPos, endPos, hit.t);
    hit.height = stop.y;
    if (wantsHeight) polygonHeight(lastWalked, stop, hit.height);
    return NAV_RESULT_OK;
}

} // namespace Nav
