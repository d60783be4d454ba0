#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Mesh/NavMesh.h"

namespace Nav {

void NavMesh::gatherPolygons(const Vector3f& center, const Vector3f& extents, QueryCallback& callback) const {
    Cell low = cellOfPoint(center - extents), high = cellOfPoint(center + extents);
    low = {std::max(low.x, m_MinCell.x), std::max(low.y, m_MinCell.y)};
    high = {std::min(high.x, m_MaxCell.x), std::min(high.y, m_MaxCell.y)};
    if (low.x > high.x || low.y > high.y) return;

    // A few tiles far apart can span millions of cells. It is then faster to visit every tile.
    constexpr int64_t kMostCellsPerSlot = 64;
    if (int64_t(high.x - low.x + 1) * (high.y - low.y + 1) > kMostCellsPerSlot * tileSlotCount()) {
        for (const MeshTile& tile : m_Tiles)
            if (const TileHeader* at = tile.header;
                at && at->x >= low.x && at->x <= high.x && at->y >= low.y && at->y <= high.y)
                gatherPolygonsInTile(tile, center, extents, callback);
        return;
    }
    for (int y = low.y; y <= high.y; ++y)
        for (int x = low.x; x <= high.x; ++x)
            for (const MeshTile* tile : tilesInCell({x, y})) gatherPolygonsInTile(*tile, center, extents, callback);
}

static void walkTree(const MeshTile& tile, const MinMaxAABB& box, auto collect) {
    const BVTreeNode query = quantizeBox(*tile.header, box.min, box.max);
    for (int index = 0; index < tile.header->treeNodeCount;) {
        const BVTreeNode& node = tile.treeNodes[index];
        bool overlaps = true;
        for (int axis = 0; axis < 3; ++axis)
            overlaps &= query.boxMin[axis] <= node.boxMax[axis] && query.boxMax[axis] >= node.boxMin[axis];
        const bool isLeaf = node.i >= 0;
        if (isLeaf && overlaps) collect(node.i);
        index += isLeaf || overlaps ? 1 : -node.i;
    }
}

static void walkPolygons(const MeshTile& tile, const MinMaxAABB& box, auto collect) {
    for (int index = 0; index < tile.header->groundCount(); ++index) {
        MinMaxAABB bounds;
        for (const Vector3f& corner : tile.cornersOf(tile.polygons[index])) bounds.Encapsulate(corner);
        bool overlaps = true;
        for (int axis = 0; axis < 3; ++axis)
            overlaps &= box.min[axis] <= bounds.max[axis] && box.max[axis] >= bounds.min[axis];
        if (overlaps) collect(index);
    }
}

void NavMesh::gatherPolygonsInTile(const MeshTile& tile, const Vector3f& center, const Vector3f& extents,
                                   QueryCallback& callback) const {
    PolyHandle handles[QueryCallback::kBatchSize];
    const Polygon* polygons[QueryCallback::kBatchSize];
    int count = 0;
    const auto collect = [&, base = tileHandleOf(tile)](int index) {
        if (count == QueryCallback::kBatchSize) callback.process(tile, handles, polygons, std::exchange(count, 0));
        handles[count] = base | index;
        polygons[count++] = &tile.polygons[index];
    };
    const MinMaxAABB box(center - extents, center + extents);
    if (tile.treeNodes)
        walkTree(tile, box, collect);
    else
        walkPolygons(tile, box, collect);
    if (count) callback.process(tile, handles, polygons, count);
}

NearestPolygon NavMesh::findNearestPolyInTile(const MeshTile& tile, const Vector3f& center,
                                              const Vector3f& extents) const {
    struct NearestQuery final : QueryCallback {
        Vector3f center;
        NearestPolygon nearest;
        float best = FLT_MAX;

        void process(const MeshTile& tile, const PolyHandle* handles, const Polygon* const* polygons,
                     int count) override {
            for (int i = 0; i < count; ++i) {
                const Vector3f point = closestPointOnPolygon(tile, *polygons[i], center);
                if (!(sqrDistance(center, point) < best)) continue;
                best = sqrDistance(center, point);
                nearest = {handles[i], point};
            }
        }
    } query;
    query.center = center;
    gatherPolygonsInTile(tile, center, extents, query);
    return query.nearest;
}

Vector3f NavMesh::closestPointOnPolygon(const MeshTile& tile, const Polygon& polygon, const Vector3f& point) {
    Vector3f closest{FLT_MAX, FLT_MAX, FLT_MAX};
    const auto consider = [&](const Vector3f& a, const Vector3f& b, const Vector3f& c) {
        const Vector3f candidate = closestPointOnTriangle(point, a, b, c);
        if (sqrDistance(point, candidate) < sqrDistance(point, closest)) closest = candidate;
        return false;
    };
    if (tile.header->hasHeightMesh())
        tile.anyFanTriangle(polygon, consider);
    else
        tile.anyDetailTriangle(polygon, consider);
    return closest;
}

} // namespace Nav
