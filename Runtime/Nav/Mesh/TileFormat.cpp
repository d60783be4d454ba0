#include "Runtime/Nav/Mesh/TileFormat.h"
#include "Runtime/Math/FloatToInt.h"
#include <cstring>

namespace Nav {

uint8_t TileHeader::sideOf(const Vector3f& point) const {
    constexpr uint8_t kSides[3][3] = {{5, 6, 7}, {4, kNoSide, 0}, {3, 2, 1}};
    const int column = 1 + (point.x >= boundsMax.x) - (point.x < boundsMin.x);
    const int row = 1 + (point.z >= boundsMax.z) - (point.z < boundsMin.z);
    return kSides[row][column];
}

BVTreeNode quantizeBox(const TileHeader& header, const Vector3f& low, const Vector3f& high) {
    const auto toTreeUnits = [&](const Vector3f& point) {
        return (Min(Max(point, header.boundsMin), header.boundsMax) - header.boundsMin) * header.treeQuantScale;
    };
    const Vector3f from = toTreeUnits(low), to = toTreeUnits(high);
    BVTreeNode box{};
    for (int axis = 0; axis < 3; ++axis) {
        box.boxMin[axis] = FloatToInt<uint16_t>(from[axis]) & ~1;
        box.boxMax[axis] = FloatToInt<uint16_t>(to[axis] + 1) | 1;
    }
    return box;
}

static void forEachSection(TileSections& tile, const TileHeader& header, auto visit) {
    visit(tile.vertices, header.vertexCount);
    visit(tile.polygons, header.polygonCount);
    visit(tile.links, header.linkCapacity);
    visit(tile.detailSubMeshes, header.detailSubMeshCount);
    visit(tile.detailVertices, header.detailVertexCount);
    visit(tile.detailTriangles, header.detailTriangleCount);
    visit(tile.treeNodes, header.treeNodeCount);
    visit(tile.connectors, header.connectorCount);
}

// A negative count is read as unsigned, which gives a size that no blob has.
uint64_t TileSections::sizeOf(const TileHeader& header) {
    uint64_t size = sizeof header;
    TileSections types;
    forEachSection(types, header, [&]<class T>(T*, uint32_t count) { size += uint64_t(count) * sizeof(T); });
    return size;
}

TileSections TileSections::of(uint8_t* blob) {
    TileSections tile;
    tile.header = reinterpret_cast<TileHeader*>(blob);
    blob += sizeof(TileHeader);
    forEachSection(tile, *tile.header, [&]<class T>(T*& section, size_t count) {
        section = reinterpret_cast<T*>(blob);
        blob += count * sizeof(T);
    });
    if (tile.header->treeNodeCount == 0) tile.treeNodes = nullptr;
    return tile;
}

TileBlob TileBlob::allocate(size_t size) {
    TileBlob blob;
    blob.memory.reset(static_cast<uint8_t*>(LabeledMalloc(size, 16, MemLabel::Navigation, kNullWhenOutOfMemory)));
    if (!blob.memory) return blob;
    blob.size = size;
    memset(blob.memory.get(), 0, size);
    return blob;
}

// ---- checks

static bool isPoint(const Vector3f& p) { return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z); }
static bool isLength(float value) { return value >= 0 && std::isfinite(value); }
static bool isCell(int index) { return index >= -kFarthestCell && index <= kFarthestCell; }

static bool isSound(const TileHeader& header) {
    return isCell(header.x) && isCell(header.y) && header.groundCount() >= 0 &&
           header.detailSubMeshCount >= header.groundCount() &&
           (header.connectorCount == 0 || header.firstConnectorPolygon == header.groundCount()) &&
           isLength(header.agentHeight) && isLength(header.agentRadius) && isLength(header.agentClimb) &&
           isPoint(header.boundsMin) && isPoint(header.boundsMax) &&
           (header.treeNodeCount == 0 || isLength(header.treeQuantScale));
}

static bool hasSoundCorners(const TileHeader& header, const Polygon& polygon, int fewest, int most) {
    if (polygon.vertexCount < fewest || polygon.vertexCount > most) return false;
    return std::all_of(polygon.vertexIndices, polygon.vertexIndices + polygon.vertexCount,
                       [&](int index) { return index < header.vertexCount; });
}

static bool isSoundGround(const TileSections& tile, int index) {
    const TileHeader& header = *tile.header;
    const Polygon& polygon = tile.polygons[index];
    if (polygon.kind() != NAV_POLY_GROUND || !hasSoundCorners(header, polygon, 3, NAV_POLY_MAX_VERTS)) return false;
    for (int across : std::span(polygon.edgeNeighbours, polygon.vertexCount))
        if (across & NAV_EDGE_PORTAL ? across - NAV_EDGE_PORTAL >= kSideCount : across > header.groundCount())
            return false;

    const DetailSubMesh& detail = tile.detailSubMeshes[index];
    if (int64_t(detail.firstVertex) + detail.vertexCount > header.detailVertexCount) return false;
    if (int64_t(detail.firstTriangle) + detail.triangleCount > header.detailTriangleCount) return false;
    for (const DetailTriangle& triangle : std::span(tile.detailTriangles + detail.firstTriangle, detail.triangleCount))
        for (int corner : triangle.corners)
            if (corner >= polygon.vertexCount + detail.vertexCount) return false;
    return true;
}

static bool isSoundConnector(const TileSections& tile, int index) {
    const OffMeshConnector& connector = tile.connectors[index];
    if (connector.polygon != tile.header->firstConnectorPolygon + index) return false;
    const Polygon& polygon = tile.polygons[connector.polygon];
    return polygon.isConnector() && hasSoundCorners(*tile.header, polygon, 2, 2) && isPoint(connector.start) &&
           isPoint(connector.end) && isLength(connector.radius) &&
           (connector.side < kSideCount || connector.side == kNoSide);
}

static bool isSoundTreeNode(const TileSections& tile, int index) {
    const int64_t i = tile.treeNodes[index].i;
    return i >= 0 ? i < tile.header->groundCount() : index - i <= tile.header->treeNodeCount;
}

Result checkTile(std::span<uint8_t> blob) {
    if (blob.size() < sizeof(TileHeader)) return kBadArgument;
    const TileHeader& header = *reinterpret_cast<const TileHeader*>(blob.data());
    if (header.magic != kTileMagic) return NAV_RESULT_FAILED | NAV_BAD_MAGIC;
    if (header.version != kTileVersion) return NAV_RESULT_FAILED | NAV_BAD_VERSION;
    if (TileSections::sizeOf(header) > blob.size() || !isSound(header)) return kBadArgument;

    const TileSections tile = TileSections::of(blob.data());
    const auto all = [&](int count, bool (*isSoundAt)(const TileSections&, int)) {
        for (int i = 0; i < count; ++i)
            if (!isSoundAt(tile, i)) return false;
        return true;
    };
    const bool isSoundTile =
        std::all_of(tile.vertices, tile.vertices + header.vertexCount, isPoint) &&
        std::all_of(tile.detailVertices, tile.detailVertices + header.detailVertexCount, isPoint) &&
        all(header.groundCount(), isSoundGround) && all(header.connectorCount, isSoundConnector) &&
        all(header.treeNodeCount, isSoundTreeNode);
    return isSoundTile ? NAV_RESULT_OK : kBadArgument;
}

} // namespace Nav
