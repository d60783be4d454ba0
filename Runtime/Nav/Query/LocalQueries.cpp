#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Query/NavMeshQuery.h"
#include "Runtime/Nav/Query/PortalOfLink.h"

namespace Nav {

namespace {
/// The queue of a breadth-first walk over the small pool.
class NodeQueue {
public:
    NodeQueue(SearchNodePool& pool, PolyHandle start) {
        pool.clear();
        SearchNode& root = *pool.obtain(start);
        root.state = NAV_NODE_CLOSED;
        push(root);
    }
    bool empty() const { return m_First == m_End; }
    bool full() const { return m_End - m_First == kCapacity; }
    void push(const SearchNode& node) {
        assert(!full());
        m_Nodes[m_End++ % kCapacity] = &node;
    }
    const SearchNode& pop() {
        assert(!empty());
        return *m_Nodes[m_First++ % kCapacity];
    }

private:
    static constexpr int kCapacity = 48;
    const SearchNode* m_Nodes[kCapacity];
    int m_First = 0, m_End = 0;
};
} // namespace

Result NavMeshQuery::slideAlongSurface(PolyHandle start, const Vector3f& startPos, const Vector3f& endPos,
                                       const QueryFilter& filter, Vector3f& reached, std::span<PolyHandle> visited,
                                       int& count) {
    constexpr float kSearchMargin = 0.001f;
    count = 0;
    if (!m_Mesh.isHandleValid(start)) return kBadArgument;
    if (!passes(start, filter)) return NAV_RESULT_FAILED;

    const Vector3f searchCenter = pointAlong(startPos, endPos, 0.5f);
    const float sqrSearchRadius = square(distance(startPos, endPos) / 2 + kSearchMargin);
    Vector3f bestPos = startPos;
    float bestDistance = FLT_MAX;
    const SearchNode* bestNode = nullptr;
    for (NodeQueue queue(m_SmallNodePool, start); !queue.empty();) {
        const SearchNode& node = queue.pop();
        const Element element = m_Mesh.resolveHandle(node.handle);
        const PolygonCorners corners = element.tile->cornersOf(*element.polygon);
        if (isInsideConvex2D(endPos, corners)) {
            bestNode = &node;
            bestPos = endPos;
            break;
        }
        for (int i = 0, j = corners.count - 1; i < corners.count; j = i++) {
            if (const auto toEnd = distanceToSegment2D(endPos, corners[j], corners[i]); toEnd.squared < bestDistance) {
                bestDistance = toEnd.squared;
                bestPos = pointAlong(corners[j], corners[i], toEnd.t);
                bestNode = &node;
            }
            if (element.isConnector()) continue; // its links cross no edge
            if (distanceToSegment2D(searchCenter, corners[j], corners[i]).squared > sqrSearchRadius) continue;
            for (const PolyLink& link : element.ownLinks()) {
                if (link.edge != j || !passes(link.target, filter)) continue;
                SearchNode* next = m_SmallNodePool.obtain(link.target);
                if (!next || next->state == NAV_NODE_CLOSED || queue.full()) continue;
                next->parent = &node;
                next->state = NAV_NODE_CLOSED;
                queue.push(*next);
            }
        }
    }
    reached = bestPos;
    return NAV_RESULT_OK | writePathTo(bestNode, visited, count);
}

Result NavMeshQuery::nearbyPolygons(PolyHandle start, const Vector3f& center, const QueryFilter& filter, float radius,
                                    std::span<PolyHandle> handles, int& count, std::span<PolyHandle> parents) {
    assert(parents.empty() || parents.size() == handles.size());
    count = 0;
    if (!m_Mesh.isHandleValid(start)) return kBadArgument;
    Result status = NAV_RESULT_OK;
    const auto store = [&](PolyHandle handle, PolyHandle parent) {
        if (size_t(count) == handles.size()) {
            status |= NAV_BUFFER_FULL;
            return;
        }
        if (!parents.empty()) parents[count] = parent;
        handles[count++] = handle;
    };
    const auto overlapsAResult = [&](const Element& from, const Element& candidate) {
        const PolygonCorners corners = candidate.tile->cornersOf(*candidate.polygon);
        return std::ranges::any_of(handles.first(count), [&](PolyHandle handle) {
            if (from.ownLinks().find(handle)) return false;
            const Element result = m_Mesh.resolveHandle(handle);
            const PolygonCorners other = result.tile->cornersOf(*result.polygon);
            return polygonsOverlap2D(corners, other);
        });
    };

    store(start, 0);
    for (NodeQueue queue(m_SmallNodePool, start); !queue.empty();) {
        const SearchNode& node = queue.pop();
        const Element element = m_Mesh.resolveHandle(node.handle);
        for (const PolyLink& link : element.ownLinks()) {
            SearchNode* next = m_SmallNodePool.obtain(link.target);
            if (!next || next->state == NAV_NODE_CLOSED) continue;
            const Element neighbour = m_Mesh.resolveHandle(link.target);
            if (!filter.passes(neighbour.flags()) || neighbour.isConnector()) continue;
            Portal portal;
            if (!portalOfLink(node.handle, element, link, neighbour, portal)) continue;
            if (distanceToSegment2D(center, portal.left, portal.right).squared > square(radius)) continue;

            next->state = NAV_NODE_CLOSED;
            if (overlapsAResult(element, neighbour)) continue;
            store(link.target, node.handle);
            if (!queue.full()) queue.push(*next);
        }
    }
    return status;
}

namespace {
struct Interval {
    int from, to; // in 255ths of the edge, like PolyLink's ranges
    PolyHandle neighbour;
};
constexpr int kMostIntervals = 16;
using Intervals = FixedList<Interval, kMostIntervals>;

/// The open parts of a border edge in order, between two sentinels.
Intervals collectIntervals(const NavMeshQuery& query, const Element& element, int edge, const QueryFilter& filter) {
    Intervals intervals;
    const auto add = [&](const Interval& added) {
        const auto follows = [&](const Interval& stored) { return stored.from >= added.to; };
        intervals.insert(int(std::ranges::find_if(intervals, follows) - intervals.begin()), added);
    };
    for (const PolyLink& link : element.ownLinks())
        if (link.edge == edge && query.passes(link.target, filter) && intervals.count < kMostIntervals - 2)
            add({link.rangeMin, link.rangeMax, link.target});
    add({-1, 0, 0});
    add({PolyLink::kWholeEdge, PolyLink::kWholeEdge + 1, 0});
    return intervals;
}
} // namespace

Result NavMeshQuery::wallSegments(PolyHandle handle, const QueryFilter& filter, bool withPortals,
                                  std::span<EdgeSegment> segments, int& count) const {
    count = 0;
    const Element element = m_Mesh.resolveHandle(handle);
    if (!element.polygon) return kBadArgument;
    const Polygon& polygon = *element.polygon;

    Result status = NAV_RESULT_OK;
    const auto emit = [&](const EdgeSegment& segment) {
        if (size_t(count) < segments.size())
            segments[count++] = segment;
        else
            status |= NAV_BUFFER_FULL;
    };
    for (int edge = 0; edge < polygon.vertexCount; ++edge) {
        const Vector3f &a = element.tile->corner(polygon, edge),
                       &b = element.tile->corner(polygon, polygon.nextCorner(edge));
        const uint16_t across = polygon.isConnector() ? 0 : polygon.edgeNeighbours[edge];
        if (!(across & NAV_EDGE_PORTAL)) {
            const PolyHandle neighbour = across ? m_Mesh.tileHandleOf(*element.tile) | (across - 1) : 0;
            if (withPortals || !passes(neighbour, filter)) emit({a, b, withPortals ? neighbour : 0});
            continue;
        }
        const auto at = [&](int range) { return pointAlong(a, b, PolyLink::fraction(range)); };
        const Intervals intervals = collectIntervals(*this, element, edge, filter);
        for (int i = 1; i < intervals.count; ++i) {
            const Interval &before = intervals[i - 1], &open = intervals[i];
            if (withPortals && open.neighbour) emit({at(open.from), at(open.to), open.neighbour});
            if (before.to != open.from) emit({at(before.to), at(open.from)});
        }
    }
    return status;
}

} // namespace Nav
