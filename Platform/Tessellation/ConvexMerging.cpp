#include "Platform/Tessellation/ConvexMerging.h"
#include <algorithm>
#include <map>

namespace Tessellator {

using Edge = std::pair<uint32_t, uint32_t>; // from, to

/// Tests every vertex against every edge, because testing only the corners fails if vertices coincide.
static bool IsConvex(const Polygon& polygon, const std::vector<Point>& vertices) {
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Point from = vertices[polygon[i]], to = vertices[polygon[(i + 1) % polygon.size()]];
        for (uint32_t index : polygon) {
            const Point point = vertices[index];
            if ((double(to.x) - from.x) * (double(point.y) - from.y) <
                (double(to.y) - from.y) * (double(point.x) - from.x))
                return false;
        }
    }
    return true;
}

/// Joins two polygons along an edge, which runs forwards in the left one and backwards in the right one.
static Polygon Join(Polygon left, Polygon right, Edge edge) {
    std::rotate(left.begin(), std::ranges::find(left, edge.second), left.end());
    std::rotate(right.begin(), std::ranges::find(right, edge.first), right.end());
    left.insert(left.end(), right.begin() + 1, right.end() - 1);
    return left;
}

void MergeConvexPolygons(Result& mesh, size_t maxPolygonVertices) {
    std::map<Edge, size_t> polygonLeftOf;
    auto claimEdges = [&](size_t index) {
        const Polygon& polygon = mesh.polygons[index];
        for (size_t i = 0; i < polygon.size(); ++i)
            polygonLeftOf[{polygon[i], polygon[(i + 1) % polygon.size()]}] = index;
    };
    for (size_t i = 0; i < mesh.polygons.size(); ++i) claimEdges(i);

    std::vector<Edge> shared;
    for (const auto& [edge, polygon] : polygonLeftOf)
        if (edge.first < edge.second && polygonLeftOf.contains({edge.second, edge.first})) shared.push_back(edge);
    std::ranges::sort(shared, std::greater(), [&](Edge edge) {
        const Point from = mesh.vertices[edge.first], to = mesh.vertices[edge.second];
        // The edge itself breaks ties, for a stable result.
        return std::pair((to.x - from.x) * (to.x - from.x) + (to.y - from.y) * (to.y - from.y), edge);
    });

    for (Edge edge : shared) {
        const size_t left = polygonLeftOf[edge], right = polygonLeftOf[{edge.second, edge.first}];
        if (left == right || mesh.polygons[left].empty() || mesh.polygons[right].empty()) continue;
        Polygon joined = Join(mesh.polygons[left], mesh.polygons[right], edge);
        if (joined.size() > maxPolygonVertices || !IsConvex(joined, mesh.vertices)) continue;
        mesh.polygons[left] = std::move(joined);
        mesh.polygons[right].clear();
        claimEdges(left);
    }
    std::erase(mesh.polygons, Polygon());
}

} // namespace Tessellator
