#pragma once
#include "Runtime/Nav/Mesh/TileBuilder.h"
#include "Runtime/Navigation/Carving/CarveHull.h"

namespace Nav {
class NavMesh;
}

/// Cuts the shapes out of the tile in that slot, in their order. A result that is too big leaves the tile as it is.
void CarveTile(Nav::NavMesh& mesh, int slot, std::span<const CarveShape> shapes);

/// A tile's ground polygons while they are carved: AddTile, Clip, Compact, Link, WriteTile. Its vertices are relative
/// to the tile's centre and welded on a fine grid, so that the pieces of neighbouring polygons find each other again.
class CarveMesh {
public:
    static constexpr int kMostPolygons = 4096;

    CarveMesh(const Vector3f& center, float quantum);

    void AddTile(const Nav::TileSections& tile);
    bool Clip(std::span<const CarveHull> hulls); // true when any polygon was cut
    void Compact();                              // drops the vertices that no polygon uses
    void Link();                                 // finds the neighbours
    /// The result has the source's connectors, but no BV tree. If there are too many polygons or vertices,
    /// that is reported, and the blob is empty.
    Nav::TileBlob WriteTile(const Nav::TileSections& source, int mostPolygons = kMostPolygons) const;

private:
    using CarvePolygon = Nav::Polygon;
    struct Source {
        int polygon;  // its index in the tile
        bool isPiece; // only a part of that polygon
    };

    uint16_t& BucketOf(const Vector3f& point);
    uint16_t AddVertex(const Vector3f& point);
    uint16_t FindOrAddVertex(const Vector3f& point);
    void WriteDetail(Nav::TileBuilder& tile, const Nav::TileSections& source, size_t polygon) const;

    Vector3f m_Center;
    float m_Quantum;
    Nav::Array<CarvePolygon> m_Polygons;
    Nav::Array<Source> m_Sources; // one for each polygon
    Nav::Array<Vector3f> m_Vertices;
    Nav::Array<uint16_t> m_BucketHeads, m_NextInBucket;
    bool m_HasOverflowed = false; // more vertices than 16-bit indices can name
};
