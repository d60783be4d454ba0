#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Nav/Containers.h"
#include "Runtime/Nav/Result.h"
#include <memory>

// The stored form of a navigation mesh, little-endian. A tile set is a TileSetHeader and its entries, each followed by
// one tile. A tile is a TileHeader and eight packed arrays, in the order of TileSections.
namespace Nav {

/// Generation, tile slot and polygon index, from the high bits down; 0 is none. See NavMesh.
using PolyHandle = uint32_t;

constexpr uint32_t kTileSetMagic = 0x4D534554, kTileSetVersion = 1;
constexpr uint32_t kTileMagic = 0x444E4156, kTileVersion = 13;
constexpr int kAreaCount = 32;
constexpr int kFarthestCell = 16777216;

constexpr int NAV_POLY_MAX_VERTS = 6;
constexpr uint32_t NAV_NO_LINK = 0xFFFFFFFF;
constexpr uint16_t NAV_EDGE_PORTAL = 0x8000;
constexpr uint8_t NAV_TILE_HAS_HEIGHT_MESH = 1; // the detail triangles give heights only, not the polygons' shapes
constexpr uint8_t NAV_CONNECTOR_BOTH_WAYS = 1;
enum PolygonKind : uint8_t { NAV_POLY_GROUND = 0, NAV_POLY_CONNECTOR = 1 };

/// The eight cells around a tile, from +x by way of +z. Tile borders face the even ones.
constexpr uint8_t kSideCount = 8, kNoSide = 0xFF;
constexpr uint8_t kSideMaxX = 0, kSideMaxZ = 2, kSideMinX = 4, kSideMinZ = 6;
constexpr uint8_t oppositeSide(uint8_t side) { return side == kNoSide ? kNoSide : (side + 4) % kSideCount; }
constexpr bool facesAlongX(uint8_t side) { return side == kSideMaxX || side == kSideMinX; }

struct NavMeshSetup {
    Vector3f origin; // the corner of cell (0, 0)
    float tileSizeX = 0, tileSizeZ = 0;
    int32_t tileCapacity = 0, polygonCapacity = 0; // they size the fields of a handle
};

struct TileSetHeader {
    uint32_t magic = kTileSetMagic, version = kTileSetVersion;
    int32_t tileCount = 0;
    NavMeshSetup setup;
};

struct TileSetEntry {
    PolyHandle tileHandle = 0; // 0 for an empty entry
    int32_t blobSize = 0;
};

struct TileHeader {
    uint32_t magic = kTileMagic, version = kTileVersion;
    int32_t x = 0, y = 0, layer = 0; // y counts cells along z
    uint32_t reserved = 0;
    int32_t polygonCount = 0; // the connectors' polygons are the last of them
    int32_t vertexCount = 0, linkCapacity = 0;
    int32_t detailSubMeshCount = 0, detailVertexCount = 0, detailTriangleCount = 0;
    int32_t treeNodeCount = 0;
    int32_t connectorCount = 0, firstConnectorPolygon = 0;
    uint8_t flags = 0, padding[3] = {};
    float agentHeight = 0, agentRadius = 0, agentClimb = 0;
    Vector3f boundsMin, boundsMax;
    float treeQuantScale = 0; // tree units in a world unit

    int groundCount() const { return polygonCount - connectorCount; }
    bool hasHeightMesh() const { return flags & NAV_TILE_HAS_HEIGHT_MESH; }
    uint8_t sideOf(const Vector3f& point) const; // kNoSide within the bounds
};

struct Polygon {
    static constexpr int kKindShift = 6;

    uint32_t linkHead = 0; // written when the tile is inserted
    uint16_t vertexIndices[NAV_POLY_MAX_VERTS] = {};
    /// What lies across the edge that starts at each vertex: 0 for a wall, a polygon's index + 1, or NAV_EDGE_PORTAL
    /// with a side.
    uint16_t edgeNeighbours[NAV_POLY_MAX_VERTS] = {};
    uint32_t flags = 0; // tested against a filter's passMask
    uint8_t vertexCount = 0;
    uint8_t areaAndKind = 0;
    uint8_t padding[2] = {};

    /// Clamped, as the format has room for more areas than have a cost.
    int area() const { return std::min(areaAndKind & ((1 << kKindShift) - 1), kAreaCount - 1); }
    PolygonKind kind() const { return PolygonKind(areaAndKind >> kKindShift); }
    bool isConnector() const { return kind() == NAV_POLY_CONNECTOR; }
    int nextCorner(int corner) const { return corner + 1 < vertexCount ? corner + 1 : 0; }
};

struct PolyLink {
    static constexpr uint8_t kToConnector = 0xFF, kWholeEdge = 255;

    PolyHandle target = 0;
    uint32_t next = NAV_NO_LINK;
    uint8_t edge = 0; // in a connector's own links, 0 for its start and 1 for its end
    uint8_t side = kNoSide;
    uint8_t rangeMin = 0, rangeMax = 0; // between tiles, the part of the edge that the target covers, in 255ths

    bool coversWholeEdge() const { return side == kNoSide || (rangeMin == 0 && rangeMax == kWholeEdge); }
    static constexpr float fraction(int range) { return float(range) * (1.f / kWholeEdge); }
};

struct DetailSubMesh {
    uint32_t firstVertex = 0, firstTriangle = 0;
    uint16_t vertexCount = 0, triangleCount = 0;
};

struct DetailTriangle {
    uint16_t corners[3]; // the polygon's own corners count first, then its detail vertices
    uint16_t edgeFlags;  // two bits for each edge; 1 means that it is on the polygon's outline
};

/// A node of a tile's bounding volume tree, which is stored in depth-first order.
struct BVTreeNode {
    uint16_t boxMin[3], boxMax[3];
    int32_t i; // a leaf's polygon, or minus the number of nodes in this subtree
};
/// Clamps a box to the tile and rounds it outwards to the tree's units. The node's index is not set.
BVTreeNode quantizeBox(const TileHeader& header, const Vector3f& low, const Vector3f& high);

struct OffMeshConnector {
    static constexpr float kAreaCost = -1;

    Vector3f start, end;
    float radius = 0; // how far an end may lie from the ground
    float cost = kAreaCost;
    uint16_t polygon = 0;
    uint8_t flags = 0;
    uint8_t side = kNoSide; // where the tile of its end lies
    uint32_t userId = 0;

    bool goesBothWays() const { return flags & NAV_CONNECTOR_BOTH_WAYS; }
};

static_assert(sizeof(TileSetHeader) == 40 && sizeof(TileSetEntry) == 8 && sizeof(TileHeader) == 104);
static_assert(sizeof(Polygon) == 36 && sizeof(PolyLink) == 12 && sizeof(DetailSubMesh) == 12);
static_assert(sizeof(DetailTriangle) == 8 && sizeof(BVTreeNode) == 16 && sizeof(OffMeshConnector) == 40);

using PolygonCorners = FixedList<Vector3f, NAV_POLY_MAX_VERTS>;

/// Where the parts of a tile's blob lie.
struct TileSections {
    TileHeader* header = nullptr;
    Vector3f* vertices = nullptr;
    Polygon* polygons = nullptr;
    PolyLink* links = nullptr;
    DetailSubMesh* detailSubMeshes = nullptr; // one for each ground polygon
    Vector3f* detailVertices = nullptr;
    DetailTriangle* detailTriangles = nullptr;
    BVTreeNode* treeNodes = nullptr; // null without a tree
    OffMeshConnector* connectors = nullptr;

    static TileSections of(uint8_t* blob);
    static uint64_t sizeOf(const TileHeader& header);

    const Vector3f& corner(const Polygon& polygon, int index) const { return vertices[polygon.vertexIndices[index]]; }
    PolygonCorners cornersOf(const Polygon& polygon) const {
        PolygonCorners corners;
        corners.count = polygon.vertexCount;
        for (int i = 0; i < corners.count; ++i) corners[i] = corner(polygon, i);
        return corners;
    }

    /// These call visit(a, b, c) until it returns true, and tell whether it did.
    bool anyDetailTriangle(const Polygon& polygon, auto visit) const {
        const DetailSubMesh& detail = detailSubMeshes[&polygon - polygons];
        const auto point = [&](int index) -> const Vector3f& {
            const int extra = index - polygon.vertexCount;
            return extra < 0 ? corner(polygon, index) : detailVertices[detail.firstVertex + extra];
        };
        for (const DetailTriangle& triangle : std::span(detailTriangles + detail.firstTriangle, detail.triangleCount))
            if (visit(point(triangle.corners[0]), point(triangle.corners[1]), point(triangle.corners[2]))) return true;
        return false;
    }
    bool anyFanTriangle(const Polygon& polygon, auto visit) const {
        for (int i = 1; i + 1 < polygon.vertexCount; ++i)
            if (visit(corner(polygon, 0), corner(polygon, i), corner(polygon, i + 1))) return true;
        return false;
    }
};

/// Checks every size, count, index and number. Queries trust a tile that has passed.
Result checkTile(std::span<uint8_t> blob);

/// A tile's bytes in the library's memory.
struct TileBlob {
    struct Free {
        void operator()(uint8_t* memory) const { LabeledFree(memory, MemLabel::Navigation); }
    };
    std::unique_ptr<uint8_t[], Free> memory; // null if the allocation failed
    size_t size = 0;

    static TileBlob allocate(size_t size); // filled with zeros
    std::span<uint8_t> bytes() const { return {memory.get(), size}; }
};

} // namespace Nav
