#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Query/NavMeshQuery.h"
#include "Runtime/Nav/Query/PortalOfLink.h"

namespace Nav {

Result NavMeshQuery::portalBetween(PolyHandle fromHandle, PolyHandle toHandle, Portal& portal) const {
    const Element from = m_Mesh.resolveHandle(fromHandle), to = m_Mesh.resolveHandle(toHandle);
    if (!from || !to) return kBadArgument;
    const bool areBaked = from.polygon && to.polygon;
    const PolyLink* link = (areBaked ? from.ownLinks() : from.extraLinks()).find(toHandle);
    if (link && portalOfLink(fromHandle, from, *link, to, portal)) return NAV_RESULT_OK;
    return areBaked ? kBadArgument : NAV_RESULT_FAILED;
}

namespace {
bool isSamePoint(const Vector3f& a, const Vector3f& b) { return sqrDistance(a, b) < square(1.f / 16384); }

/// One side of the funnel: the corner that it would become, and the portal that it belongs to.
struct FunnelSide {
    Corner corner;
    size_t index = 0;
};

/// All that a straight line from the apex can reach through the portals so far.
struct Funnel {
    Vector3f apex;
    FunnelSide left, right;

    /// Moves the sides in to those of the next portal. Returns the side that the other one would cross, if any: the
    /// path turns at its corner.
    const FunnelSide* narrow(const FunnelSide& nextLeft, const FunnelSide& nextRight) {
        if (area2(apex, right.corner.point, nextRight.corner.point) <= 0) {
            if (!isSamePoint(apex, right.corner.point) && !(area2(apex, left.corner.point, nextRight.corner.point) > 0))
                return &left;
            right = nextRight;
        }
        if (area2(apex, left.corner.point, nextLeft.corner.point) >= 0) {
            if (!isSamePoint(apex, left.corner.point) && !(area2(apex, right.corner.point, nextLeft.corner.point) < 0))
                return &right;
            left = nextLeft;
        }
        return nullptr;
    }
    void restartAt(const FunnelSide& turn) {
        apex = turn.corner.point;
        left = right = turn;
    }
};

struct CornerWriter {
    std::span<Corner> corners;
    int& count;

    bool isFull() const { return size_t(count) == corners.size(); }
    Result result() const { return NAV_RESULT_OK | (isFull() ? NAV_BUFFER_FULL : 0); }
    /// False when the straight path ends here.
    bool append(const Corner& corner) {
        if (Corner& last = corners[count - 1]; isSamePoint(last.point, corner.point)) {
            last.polygon = corner.polygon;
            last.flags = corner.flags;
            return true;
        }
        if (!isFull()) corners[count++] = corner;
        return corner.flags != NAV_CORNER_END && !isFull();
    }
};
} // namespace

Result NavMeshQuery::buildStraightPath(const Vector3f& startPos, const Vector3f& endPos,
                                       std::span<const PolyHandle> path, std::span<Corner> corners, int& count) const {
    constexpr float kOnPortal = 0.001f;
    count = 0;
    if (path.empty() || !path[0] || corners.empty()) return kBadArgument;
    corners[count++] = {startPos, path[0], NAV_CORNER_START};
    CornerWriter writer{corners, count};

    Funnel funnel;
    funnel.restartAt({{startPos, path[0]}});
    size_t firstOpenPortal = 0;
    for (size_t i = 0; path.size() > 1 && i < path.size(); ++i) {
        const bool isLast = i + 1 == path.size();
        Portal portal{endPos, endPos};
        if (!isLast && failed(portalBetween(path[i], path[i + 1], portal))) {
            Vector3f closest;
            if (failed(closestPointOnOutline(path[i], endPos, closest))) return kBadArgument;
            if (!writer.isFull()) corners[count++] = {closest, path[i]};
            return writer.result() | NAV_PARTIAL_PATH;
        }
        const bool startsOnPortal =
            i == 0 && distanceToSegment2D(funnel.apex, portal.left, portal.right).squared < square(kOnPortal);
        if (startsOnPortal && !portal.leadsToConnector) continue;

        const PolyHandle entered = isLast ? 0 : path[i + 1];
        const uint8_t flags = isLast ? NAV_CORNER_END : portal.leadsToConnector ? NAV_CORNER_CONNECTOR : 0;
        const FunnelSide left{{portal.left, entered, flags}, i}, right{{portal.right, entered, flags}, i};
        // A connector that starts at the apex opens no funnel, and the next portal would pass it by.
        const bool startsAtApex = portal.leadsToConnector && (startsOnPortal || isSamePoint(funnel.apex, portal.left));
        const FunnelSide* crossed = startsAtApex ? &right : funnel.narrow(left, right);
        if (!crossed) continue;

        const FunnelSide turn = *crossed;
        if (turn.index < firstOpenPortal) break; // no progress: the arithmetic has overflowed
        if (!writer.append(turn.corner)) return writer.result();
        funnel.restartAt(turn);
        i = turn.index;
        firstOpenPortal = i + 1;
    }

    if (isSamePoint(corners[count - 1].point, endPos)) --count;
    if (!writer.isFull()) corners[count++] = {endPos, 0, NAV_CORNER_END};
    return writer.result();
}

} // namespace Nav
