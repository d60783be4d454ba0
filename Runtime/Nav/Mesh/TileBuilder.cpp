#include "Runtime/Nav/Mesh/TileBuilder.h"

namespace Nav {

void findNeighbours(std::span<Polygon> polygons, size_t vertexCount) {
    struct Edge {
        int to, polygon, index;
        int next; // the next edge from the same vertex, or -1
    };
    Array<Edge> rising; // the edges that run to a higher vertex index; their twins run the other way
    Array<int> firstFrom(vertexCount, -1);
    const auto forEachEdge = [&](auto visit) {
        for (int p = 0; p < int(polygons.size()); ++p)
            for (int e = 0; e < polygons[p].vertexCount; ++e)
                visit(p, e, polygons[p].vertexIndices[e], polygons[p].vertexIndices[polygons[p].nextCorner(e)]);
    };
    forEachEdge([&](int polygon, int index, int from, int to) {
        polygons[polygon].edgeNeighbours[index] = 0;
        if (from >= to) return;
        rising.push_back({to, polygon, index, firstFrom[from]});
        firstFrom[from] = int(rising.size()) - 1;
    });
    forEachEdge([&](int polygon, int index, int from, int to) {
        if (from <= to) return;
        int twin = firstFrom[to];
        while (twin >= 0 && rising[twin].to != from) twin = rising[twin].next;
        if (twin < 0) return;
        polygons[polygon].edgeNeighbours[index] = uint16_t(rising[twin].polygon + 1);
        polygons[rising[twin].polygon].edgeNeighbours[rising[twin].index] = uint16_t(polygon + 1);
        rising[twin].to = -1; // a sliver on the same edge needs a twin of its own
    });
}

static uint16_t portalOrWall(const TileHeader& header, const Vector3f& a, const Vector3f& b) {
    constexpr float kOnBorder = 0.01f;
    const auto liesOn = [&](float Vector3f::*axis, const Vector3f& bound) {
        return std::max(std::abs(a.*axis - bound.*axis), std::abs(b.*axis - bound.*axis)) < kOnBorder;
    };
    if (b.z < a.z && liesOn(&Vector3f::x, header.boundsMax)) return NAV_EDGE_PORTAL | kSideMaxX;
    if (b.x > a.x && liesOn(&Vector3f::z, header.boundsMax)) return NAV_EDGE_PORTAL | kSideMaxZ;
    if (b.z > a.z && liesOn(&Vector3f::x, header.boundsMin)) return NAV_EDGE_PORTAL | kSideMinX;
    if (b.x < a.x && liesOn(&Vector3f::z, header.boundsMin)) return NAV_EDGE_PORTAL | kSideMinZ;
    return 0;
}

void TileBuilder::markPortals() {
    for (Polygon& polygon : polygons)
        for (int edge = 0; edge < polygon.vertexCount; ++edge)
            if (polygon.edgeNeighbours[edge] == 0 && !polygon.isConnector())
                polygon.edgeNeighbours[edge] = portalOrWall(header, vertices[polygon.vertexIndices[edge]],
                                                            vertices[polygon.vertexIndices[polygon.nextCorner(edge)]]);
}

void TileBuilder::addFanDetail(int cornerCount) {
    constexpr int kFirstEdge = 1, kSecondEdge = 4, kThirdEdge = 16;
    const int count = cornerCount - 2;
    detailSubMeshes.push_back({0, uint32_t(detailTriangles.size()), 0, uint16_t(count)});
    for (int k = 0; k < count; ++k) {
        const int onOutline = kSecondEdge | (k == 0 ? kFirstEdge : 0) | (k == count - 1 ? kThirdEdge : 0);
        detailTriangles.push_back({{0, uint16_t(k + 1), uint16_t(k + 2)}, uint16_t(onOutline)});
    }
}

void TileBuilder::addDetail(std::span<const Vector3f> extraVertices, std::span<const DetailTriangle> triangles) {
    detailSubMeshes.push_back({uint32_t(detailVertices.size()), uint32_t(detailTriangles.size()),
                               uint16_t(extraVertices.size()), uint16_t(triangles.size())});
    detailVertices.insert(detailVertices.end(), extraVertices.begin(), extraVertices.end());
    detailTriangles.insert(detailTriangles.end(), triangles.begin(), triangles.end());
}

void TileBuilder::addConnector(OffMeshConnector connector, Polygon polygon, const Vector3f& start,
                               const Vector3f& end) {
    polygon.vertexIndices[0] = uint16_t(vertices.size());
    polygon.vertexIndices[1] = uint16_t(vertices.size() + 1);
    vertices.push_back(start);
    vertices.push_back(end);
    connector.polygon = uint16_t(polygons.size());
    polygons.push_back(polygon);
    connectors.push_back(connector);
}

TileBlob TileBuilder::write(int spareLinks) {
    header.vertexCount = int(vertices.size());
    header.polygonCount = int(polygons.size());
    header.linkCapacity = spareLinks;
    for (const Polygon& polygon : polygons) header.linkCapacity += polygon.isConnector() ? 4 : polygon.vertexCount;
    header.detailSubMeshCount = int(detailSubMeshes.size());
    header.detailVertexCount = int(detailVertices.size());
    header.detailTriangleCount = int(detailTriangles.size());
    header.treeNodeCount = int(treeNodes.size());
    header.connectorCount = int(connectors.size());
    header.firstConnectorPolygon = header.groundCount();

    TileBlob blob = TileBlob::allocate(TileSections::sizeOf(header));
    if (!blob.memory) return blob;
    *reinterpret_cast<TileHeader*>(blob.memory.get()) = header;
    const TileSections tile = TileSections::of(blob.memory.get());
    std::ranges::copy(vertices, tile.vertices);
    std::ranges::copy(polygons, tile.polygons);
    std::ranges::copy(detailSubMeshes, tile.detailSubMeshes);
    std::ranges::copy(detailVertices, tile.detailVertices);
    std::ranges::copy(detailTriangles, tile.detailTriangles);
    std::ranges::copy(treeNodes, tile.treeNodes);
    std::ranges::copy(connectors, tile.connectors);
    return blob;
}

} // namespace Nav
