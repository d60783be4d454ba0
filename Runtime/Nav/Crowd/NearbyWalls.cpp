#include "Runtime/Nav/Crowd/NearbyWalls.h"
#include "Runtime/Nav/Geometry.h"

namespace Nav {

void NearbyWalls::addSegment(const Segment& segment) {
    const bool isFarthest = segments.empty() || segment.sqrDistance >= segments.back().sqrDistance;
    const auto follows = [&](const Segment& kept) { return kept.sqrDistance >= segment.sqrDistance; };
    segments.insert(isFarthest ? segments.count : int(std::ranges::find_if(segments, follows) - segments.begin()),
                    segment);
}

void NearbyWalls::refresh(PolyHandle polygon, const Vector3f& position, float range, NavMeshQuery& query,
                          const QueryFilter& filter) {
    reset();
    if (!polygon) return;
    center = position;

    FixedList<PolyHandle, 16> nearby;
    query.nearbyPolygons(polygon, position, filter, range, nearby.items, nearby.count);
    FixedList<EdgeSegment, 18> edges;
    for (PolyHandle handle : nearby) {
        query.wallSegments(handle, filter, true, edges.items, edges.count);
        for (const EdgeSegment& edge : edges) {
            if (query.passes(edge.neighbour, filter)) continue;
            const float sqrDistance = distanceToSegment2D(position, edge.start, edge.end).squared;
            if (sqrDistance <= square(range)) addSegment({edge.start, edge.end, sqrDistance});
        }
    }
}

} // namespace Nav
