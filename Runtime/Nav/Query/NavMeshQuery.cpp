#include "Runtime/Nav/Query/NavMeshQuery.h"
#include "Runtime/Nav/Geometry.h"

namespace Nav {

static constexpr int kSmallPoolNodes = 64;

NavMeshQuery::NavMeshQuery(const NavMesh& mesh, int maxNodes)
    : m_Mesh(mesh),
      m_SmallNodePool(kSmallPoolNodes),
      m_NodePool(maxNodes),
      m_OpenList(maxNodes) {}

NearestPolygon NavMeshQuery::findNearestPoly(const Vector3f& center, const Vector3f& extents,
                                             const QueryFilter& filter) const {
    struct NearestQuery final : QueryCallback {
        const NavMeshQuery& query;
        const QueryFilter& filter;
        Vector3f center;
        NearestPolygon nearest;
        float best = FLT_MAX;

        NearestQuery(const NavMeshQuery& query, const QueryFilter& filter, const Vector3f& center)
            : query(query),
              filter(filter),
              center(center) {}
        void process(const MeshTile& tile, const PolyHandle* handles, const Polygon* const* polygons,
                     int count) override {
            for (int i = 0; i < count; ++i) {
                if (!filter.passes(polygons[i]->flags)) continue;
                const Vector3f point = query.closestPointOnGround(tile, *polygons[i], center);
                if (!(sqrDistance(center, point) < best)) continue;
                best = sqrDistance(center, point);
                nearest = {handles[i], point};
            }
        }
    } callback(*this, filter, center);
    m_Mesh.gatherPolygons(center, extents, callback);
    return callback.nearest;
}

static auto heightUnder(const Vector3f& point, float& height) {
    return [&](const Vector3f& a, const Vector3f& b, const Vector3f& c) {
        return heightOnTriangle(point, a, b, c, height);
    };
}

Result NavMeshQuery::groundHeight(const MeshTile& tile, const Polygon& polygon, const Vector3f& point,
                                  float& height) const {
    if (m_HeightQuery) {
        float found;
        const Result result = m_HeightQuery->heightOnPolygon(tile, polygon, point, found);
        if (succeeded(result)) height = found;
        return result;
    }
    if (tile.header->hasHeightMesh()) return NAV_RESULT_FAILED;
    return tile.anyDetailTriangle(polygon, heightUnder(point, height)) ? NAV_RESULT_OK : kBadArgument;
}

Vector3f NavMeshQuery::closestPointOnGround(const MeshTile& tile, const Polygon& polygon, const Vector3f& point) const {
    const PolygonCorners corners = tile.cornersOf(polygon);
    const Vector3f closest = clampToPolygon2D(point, corners);
    // Without detail vertices an edge is a straight line, and its height is known already.
    const bool isOnOutline = closest.x != point.x || closest.z != point.z;
    if (isOnOutline && !m_HeightQuery && tile.detailSubMeshes[&polygon - tile.polygons].vertexCount == 0)
        return closest;

    float height = closest.y;
    if (groundHeight(tile, polygon, closest, height) != NAV_RESULT_OK && tile.header->hasHeightMesh())
        tile.anyFanTriangle(polygon, heightUnder(closest, height));
    return {closest.x, height, closest.z};
}

Vector3f NavMeshQuery::closestPointOn(const MeshTile& tile, const Polygon& polygon, const Vector3f& point) const {
    if (!polygon.isConnector()) return closestPointOnGround(tile, polygon, point);
    const Vector3f &start = tile.corner(polygon, 0), &end = tile.corner(polygon, 1);
    return sqrDistance(point, start) < sqrDistance(point, end) ? start : end;
}

// Flattened, so that the point stays in registers: a search spends a third of its time here.
[[gnu::flatten]] float NavMeshQuery::estimateRemaining(const Element& element) const {
    constexpr float kHeuristicScale = 0.999f; // never more than the true distance, whatever the rounding
    const Vector3f& goal = m_Search.endPos;
    if (element.connector)
        return std::min(distance(goal, element.connector->start), distance(goal, element.connector->end));
    return kHeuristicScale * distance(goal, closestPointOn(*element.tile, *element.polygon, goal));
}

Result NavMeshQuery::closestPointOnPolygonOrConnector(PolyHandle handle, const Vector3f& point,
                                                      Vector3f& closest) const {
    const Element element = m_Mesh.resolveHandle(handle);
    if (!element.polygon) return kBadArgument;
    closest = closestPointOn(*element.tile, *element.polygon, point);
    return NAV_RESULT_OK;
}

Result NavMeshQuery::closestPointOnOutline(PolyHandle handle, const Vector3f& point, Vector3f& closest) const {
    const Element element = m_Mesh.resolveHandle(handle);
    if (!element.polygon) return kBadArgument;
    const PolygonCorners corners = element.tile->cornersOf(*element.polygon);
    closest = clampToPolygon2D(point, corners);
    return NAV_RESULT_OK;
}

Result NavMeshQuery::polygonHeight(PolyHandle handle, const Vector3f& point, float& height) const {
    const auto [tile, polygon, connector] = m_Mesh.resolveHandle(handle);
    if (!polygon) return kBadArgument;
    if (!polygon->isConnector()) return groundHeight(*tile, *polygon, point, height);

    const Vector3f &start = tile->corner(*polygon, 0), &end = tile->corner(*polygon, 1);
    const float behind = distance(point, start), ahead = distance(point, end);
    height = behind > 0 ? start.y + (end.y - start.y) * behind / (behind + ahead) : start.y;
    return NAV_RESULT_OK;
}

} // namespace Nav
