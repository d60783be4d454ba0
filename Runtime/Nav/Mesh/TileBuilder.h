#pragma once
#include "Runtime/Nav/Mesh/TileFormat.h"

namespace Nav {

/// Fills edgeNeighbours where two polygons share an edge's vertex indices; all other edges become walls.
void findNeighbours(std::span<Polygon> polygons, size_t vertexCount);

/// The arrays of a tile while it is made. Ground polygons come first, each with its detail sub-mesh, then connectors.
struct TileBuilder {
    TileHeader header; // its counts are filled in by `write`
    Array<Vector3f> vertices;
    Array<Polygon> polygons;
    Array<DetailSubMesh> detailSubMeshes;
    Array<Vector3f> detailVertices;
    Array<DetailTriangle> detailTriangles;
    Array<BVTreeNode> treeNodes;
    Array<OffMeshConnector> connectors;

    void markPortals(); // turns the walls on the border of the header's bounds into portals
    /// These add the next polygon's detail: a fan over its own corners, or the given triangles.
    void addFanDetail(int cornerCount);
    void addDetail(std::span<const Vector3f> extraVertices, std::span<const DetailTriangle> triangles);
    void addConnector(OffMeshConnector connector, Polygon polygon, const Vector3f& start, const Vector3f& end);

    /// The tile gets room for a link on each edge, four on each connector, and the spare ones.
    TileBlob write(int spareLinks = 0);
};

} // namespace Nav
