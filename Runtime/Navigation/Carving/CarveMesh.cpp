#include "Runtime/Navigation/Carving/CarveMesh.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Nav/Mesh/NavMesh.h"
#include "Runtime/Navigation/Carving/ConvexSubtraction.h"

static constexpr uint16_t kNoVertex = 0xFFFF;
static constexpr uint32_t kWeldingBuckets = 4096;

CarveMesh::CarveMesh(const Vector3f& center, float quantum)
    : m_Center(center),
      m_Quantum(quantum),
      m_BucketHeads(kWeldingBuckets, kNoVertex) {}

// ---- welding; the points are on the grid

uint16_t& CarveMesh::BucketOf(const Vector3f& point) {
    const auto cell = [&](float at) { return uint32_t(FloatToInt(std::floor(at / m_Quantum + 0.5f))); };
    const uint32_t hash = cell(point.x) * 0x8DA6B343 + cell(point.y) * 0xD8163841 + cell(point.z) * 0xCB1AB31F;
    return m_BucketHeads[hash % kWeldingBuckets];
}

uint16_t CarveMesh::AddVertex(const Vector3f& point) {
    if (m_Vertices.size() == kNoVertex) {
        m_HasOverflowed = true;
        return 0;
    }
    const uint16_t index = uint16_t(m_Vertices.size());
    m_Vertices.push_back(point);
    m_NextInBucket.push_back(std::exchange(BucketOf(point), index));
    return index;
}

uint16_t CarveMesh::FindOrAddVertex(const Vector3f& point) {
    for (uint16_t index = BucketOf(point); index != kNoVertex; index = m_NextInBucket[index])
        if (m_Vertices[index] == point) return index;
    return AddVertex(point);
}

// ---- carving

void CarveMesh::AddTile(const Nav::TileSections& tile) {
    // Only the ground's vertices: a connector's end may lie on one of them, and pieces must not be welded to it.
    TempVector<uint16_t> ownIndices(tile.header->vertexCount, kNoVertex);
    for (int index = 0; index < tile.header->groundCount(); ++index) {
        CarvePolygon polygon;
        for (uint16_t vertex : std::span(tile.polygons[index].vertexIndices, tile.polygons[index].vertexCount)) {
            uint16_t& own = ownIndices[vertex];
            if (own == kNoVertex) own = AddVertex(SnapToGrid(tile.vertices[vertex] - m_Center, m_Quantum));
            polygon.vertexIndices[polygon.vertexCount++] = own;
        }
        m_Polygons.push_back(polygon);
        m_Sources.push_back({index, false});
    }
}

bool CarveMesh::Clip(std::span<const CarveHull> hulls) {
    ConvexSubtraction subtraction(m_Quantum);
    bool hasCut = false;
    for (const CarveHull& hull : hulls) {
        const size_t count = m_Polygons.size(); // this hull's own pieces come after them
        size_t removed = 0;                     // number of polygons cut so far; their slots gather at the front
        for (size_t k = 0; k < count && !m_HasOverflowed; ++k) {
            Nav::PolygonCorners corners;
            for (uint16_t index : std::span(m_Polygons[k].vertexIndices, m_Polygons[k].vertexCount))
                corners.push(m_Vertices[index]);
            if (!subtraction.Subtract(corners, hull)) continue;

            for (const Nav::PolygonCorners& piece : subtraction.GetPieces()) {
                CarvePolygon& polygon = m_Polygons.emplace_back();
                for (const Vector3f& corner : piece)
                    polygon.vertexIndices[polygon.vertexCount++] = FindOrAddVertex(corner);
                m_Sources.push_back({m_Sources[k].polygon, true});
            }
            m_Polygons[k] = m_Polygons[removed];
            m_Sources[k] = m_Sources[removed];
            ++removed;
        }
        m_Polygons.erase(m_Polygons.begin(), m_Polygons.begin() + removed);
        m_Sources.erase(m_Sources.begin(), m_Sources.begin() + removed);
        hasCut |= removed > 0;
    }
    return hasCut;
}

void CarveMesh::Compact() {
    Nav::Array<Vector3f> used;
    TempVector<uint16_t> newIndices(m_Vertices.size(), kNoVertex);
    for (CarvePolygon& polygon : m_Polygons)
        for (uint16_t& index : std::span(polygon.vertexIndices, polygon.vertexCount)) {
            if (newIndices[index] == kNoVertex) {
                newIndices[index] = uint16_t(used.size());
                used.push_back(m_Vertices[index]);
            }
            index = newIndices[index];
        }
    m_Vertices = std::move(used);
}

void CarveMesh::Link() { Nav::findNeighbours(m_Polygons, m_Vertices.size()); }

// ---- the new tile

void CarveMesh::WriteDetail(Nav::TileBuilder& tile, const Nav::TileSections& source, size_t polygon) const {
    const auto [sourceIndex, isPiece] = m_Sources[polygon];
    const int cornerCount = m_Polygons[polygon].vertexCount;
    const Nav::DetailSubMesh& detail = source.detailSubMeshes[sourceIndex];
    const std::span vertices(source.detailVertices + detail.firstVertex, detail.vertexCount);
    const std::span triangles(source.detailTriangles + detail.firstTriangle, detail.triangleCount);
    if (!isPiece) return tile.addDetail(vertices, triangles);
    if (!source.header->hasHeightMesh()) return tile.addFanDetail(cornerCount);

    // A piece keeps the whole height mesh of its source, whose corners become detail vertices.
    const Nav::PolygonCorners corners = source.cornersOf(source.polygons[sourceIndex]);
    TempVector<Vector3f> extraVertices(corners.begin(), corners.end());
    extraVertices.insert(extraVertices.end(), vertices.begin(), vertices.end());
    TempVector<Nav::DetailTriangle> shifted(triangles.begin(), triangles.end());
    for (Nav::DetailTriangle& triangle : shifted) {
        for (uint16_t& corner : triangle.corners) corner = uint16_t(corner + cornerCount);
        triangle.edgeFlags = 0;
    }
    tile.addDetail(extraVertices, shifted);
}

Nav::TileBlob CarveMesh::WriteTile(const Nav::TileSections& source, int mostPolygons) const {
    const int polygonCount = int(m_Polygons.size()), connectorCount = source.header->connectorCount;
    if (polygonCount > mostPolygons) {
        ReportError("NavMesh carving failed. Too many polygons created (%i where maximum is %i)", polygonCount,
                    mostPolygons);
        return {};
    }
    if (m_HasOverflowed || m_Vertices.size() + 2 * connectorCount > kNoVertex) {
        ReportError("NavMesh carving failed. Too many vertices created (maximum is %i)", kNoVertex);
        return {};
    }

    Nav::TileBuilder tile;
    tile.header = *source.header;
    for (const Vector3f& vertex : m_Vertices) tile.vertices.push_back(vertex + m_Center);
    tile.polygons = m_Polygons;
    for (int i = 0; i < polygonCount; ++i) {
        const int area = source.polygons[m_Sources[i].polygon].area();
        tile.polygons[i].areaAndKind = uint8_t(area);
        tile.polygons[i].flags = 1u << area;
        WriteDetail(tile, source, i);
    }
    tile.markPortals();
    for (const Nav::OffMeshConnector& connector : std::span(source.connectors, connectorCount)) {
        const Nav::Polygon& polygon = source.polygons[connector.polygon];
        tile.addConnector(connector, polygon, source.corner(polygon, 0), source.corner(polygon, 1));
    }
    // The baked tile's spare links are for what its neighbours attach to it.
    int spareLinks = source.header->linkCapacity - 4 * connectorCount;
    for (const Nav::Polygon& polygon : std::span(source.polygons, source.header->groundCount()))
        spareLinks -= polygon.vertexCount;
    return tile.write(std::max(spareLinks, 0));
}

/// About 2^-14 of the tile's width, and such that whole numbers lie on the grid.
static float WeldingQuantum(const Nav::TileHeader& header) {
    constexpr float kCellsAcross = 16384;
    const float cellsPerUnit = std::trunc(kCellsAcross / (header.boundsMax.x - header.boundsMin.x));
    return 1 / std::clamp(cellsPerUnit, 1.f, kCellsAcross * kCellsAcross);
}

void CarveTile(Nav::NavMesh& mesh, int slot, std::span<const CarveShape> shapes) {
    const Nav::MeshTile& tile = mesh.tileAtSlot(slot);
    if (!tile.header) return;
    const Nav::TileHeader& header = *tile.header;
    const Vector3f center = (header.boundsMin + header.boundsMax) / 2;
    TempVector<CarveHull> hulls;
    for (const CarveShape& shape : shapes)
        if (const CarveHull hull = MakeCarveHull(shape, center, header.agentRadius, header.agentHeight); !hull.empty())
            hulls.push_back(hull);

    CarveMesh carved(center, WeldingQuantum(header));
    carved.AddTile(tile);
    if (!carved.Clip(hulls)) return;
    carved.Compact();
    carved.Link();
    const int handleRoom = int(mesh.indexCapacity()) - header.connectorCount;
    Nav::TileBlob blob = carved.WriteTile(tile, std::min(CarveMesh::kMostPolygons, handleRoom));
    if (Nav::failed(Nav::checkTile(blob.bytes()))) return;

    const Nav::PolyHandle handle = mesh.tileHandleOf(tile);
    mesh.releaseTile(handle);
    mesh.insertTile(std::move(blob), handle);
}
