/*
 * Turns a NavMeshPlan into the bytes of a tile set, plus handles for its connectors. WriteTileSet
 * first has SortIntoTiles assign polygons and connectors to grid cells and cut polygons where
 * edges meet in part, then writes a header and, for each cell, an entry followed by the tile's
 * data. WriteTile fills one TileBuilder in a fixed order, as later steps read what earlier ones
 * stored. Polygons and connectors that don't fit are reported and left out, while too many tiles
 * or polygons leave the bytes empty.
 */
#include "Packer/Navigation/TileWriter.h"
#include "Packer/Navigation/PolygonCutting.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Mesh/TileBuilder.h"
#include <bit>
#include <map>
#include <numeric>

using namespace Nav;

static constexpr float kBorderTolerance = 0.01f; // how far a polygon may reach into the next tile

/// The ends of a rectangle's side, and where it crosses from tile to tile in between.
static std::vector<float> CutSide(float from, float to, float origin, float tileSize) {
    std::vector<float> cuts{from};
    // From 10 to 40 with tiles of 16, this starts at tile 1 and gives 10, 16, 32, 40. The
    // tolerance keeps slivers out: a side from 15.995 starts at tile 2, so 16 makes no cut.
    for (float tile = std::floor((from + kBorderTolerance - origin) / tileSize) + 1;; ++tile) {
        const float border = origin + tile * tileSize;
        // Negated so that NaN, as from a tile size of 0, also ends the loop.
        if (!(border < to - kBorderTolerance)) break;
        cuts.push_back(border);
    }
    cuts.push_back(to);
    return cuts;
}

// The origin and tile size must be set before, since the cuts depend on them.
void NavMeshPlan::AddRectangle(const Vector3f& corner, float sizeX, float sizeZ, int area) {
    const std::vector<float> xs = CutSide(corner.x, corner.x + sizeX, origin.x, tileSize);
    const std::vector<float> zs = CutSide(corner.z, corner.z + sizeZ, origin.z, tileSize);
    for (size_t row = 1; row < zs.size(); ++row)
        for (size_t column = 1; column < xs.size(); ++column) {
            const float west = xs[column - 1], east = xs[column], south = zs[row - 1], north = zs[row], y = corner.y;
            polygons.push_back({{{west, y, south}, {west, y, north}, {east, y, north}, {east, y, south}}, area});
        }
}

namespace {
constexpr int kPolygonBits = 12; // leaves room for polygons that carving adds
using Cell = std::pair<int, int>;

struct TilePlan {
    std::vector<NavMeshPlan::Polygon> polygons;
    std::vector<size_t> connectors;
};

/// Corners this near are one: a millimetre in a tile of 16 m.
float GetWeldingDistance(float tileSize) { return tileSize / 16384; }

Cell CellOf(const NavMeshPlan& plan, const Vector3f& point) {
    const Vector3f cells = (point - plan.origin) / plan.tileSize;
    // Rounding down rather than towards 0 keeps the tiles on both sides of the origin apart: x =
    // -3 with tiles of 16 gives -0.19 and so cell -1, not 0.
    return {FloatToInt(std::floor(cells.x)), FloatToInt(std::floor(cells.z))};
}

bool FitsItsTile(const NavMeshPlan& plan, const std::vector<Vector3f>& corners) {
    if (corners.size() < 3 || corners.size() > NAV_POLY_MAX_VERTS) return false;
    // The corners' middle picks the tile, so a corner on a border doesn't have to decide between
    // two. In a tile of 16 m, each corner may be up to 8.01 m from the tile's middle along x and
    // z.
    const auto [x, z] = CellOf(plan, MiddleOf(corners));
    const Vector3f middle = plan.origin + Vector3f{float(x) + 0.5f, 0, float(z) + 0.5f} * plan.tileSize;
    return std::ranges::all_of(corners, [&](const Vector3f& corner) {
        const Vector3f offset = Abs(corner - middle);
        return std::max(offset.x, offset.z) <= plan.tileSize / 2 + kBorderTolerance;
    });
}

Nav::Polygon MakePolygon(int area, PolygonKind kind) {
    // Clamped because the area is used as a bit number: area 3 gives the flags 8. It also shares a
    // byte with the kind.
    area = std::clamp(area, 0, kAreaCount - 1);
    return {.flags = 1u << area, .areaAndKind = uint8_t(area | kind << Nav::Polygon::kKindShift)};
}

/// The index of a vertex at the corner, which may be one that is there already.
uint16_t AddVertex(TileBuilder& tile, const Vector3f& corner, float weldingDistance) {
    // Polygons become neighbours through shared vertex indices, as findNeighbours gets no
    // positions, so corners that nearly meet must end up with the same index.
    const auto isWelded = [&](const Vector3f& vertex) { return Magnitude(vertex - corner) < weldingDistance; };
    const size_t index = std::ranges::find_if(tile.vertices, isWelded) - tile.vertices.begin();
    if (index == tile.vertices.size()) tile.vertices.push_back(corner);
    return uint16_t(index);
}

/// Adds a ground polygon to the tile, and returns its bounds.
MinMaxAABB AddGround(TileBuilder& tile, const NavMeshPlan::Polygon& planned, float tileSize) {
    std::vector<Vector3f> corners = planned.corners;
    Vector3f middle = MiddleOf(corners);
    // Ground polygons get the same turning direction, whichever way the plan lists them. The
    // middle of a convex polygon lies inside, so this triangle's sign is that of the whole.
    if (area2(corners[0], corners[1], middle) < 0) std::ranges::reverse(corners);

    MinMaxAABB bounds;
    Nav::Polygon polygon = MakePolygon(planned.area, NAV_POLY_GROUND);
    for (const Vector3f& corner : corners) {
        polygon.vertexIndices[polygon.vertexCount++] = AddVertex(tile, corner, GetWeldingDistance(tileSize));
        bounds.Encapsulate(corner);
    }
    tile.polygons.push_back(polygon);
    if (!planned.middleHeight) {
        tile.addFanDetail(polygon.vertexCount);
        return bounds;
    }

    middle.y = *planned.middleHeight;
    // A middle above or below the corners must count, or the tile's height range and tree box
    // would miss it.
    bounds.Encapsulate(middle);
    std::vector<DetailTriangle> triangles;
    // The middle is numbered after the corners: a quad gets the triangles 0 1 4, 1 2 4, 2 3 4 and
    // 3 0 4.
    for (uint16_t k = 0; k < polygon.vertexCount; ++k)
        triangles.push_back({{k, uint16_t(polygon.nextCorner(k)), polygon.vertexCount}, 1});
    tile.addDetail({&middle, 1}, triangles);
    return bounds;
}

/// Adds a bounding volume tree over the leaves, split at the median of the longest axis.
void AddSubtree(Array<BVTreeNode>& nodes, std::span<BVTreeNode> leaves) {
    BVTreeNode node = leaves[0];
    if (leaves.size() == 1) return nodes.push_back(node);

    int longest = 0;
    for (int axis = 0; axis < 3; ++axis) {
        for (const BVTreeNode& leaf : leaves) {
            node.boxMin[axis] = std::min(node.boxMin[axis], leaf.boxMin[axis]);
            node.boxMax[axis] = std::max(node.boxMax[axis], leaf.boxMax[axis]);
        }
        if (node.boxMax[axis] - node.boxMin[axis] > node.boxMax[longest] - node.boxMin[longest]) longest = axis;
    }
    // A subtree with n leaves has 2n - 1 nodes. The negative count marks an inner node and tells
    // how many to skip when its box is missed: 4 leaves give -7. Leaves keep their polygon index,
    // which is 0 or more.
    node.i = 1 - 2 * int(leaves.size());
    nodes.push_back(node);
    std::ranges::sort(leaves, {}, [&](const BVTreeNode& leaf) { return std::pair(leaf.boxMin[longest], leaf.i); });
    AddSubtree(nodes, leaves.first(leaves.size() / 2));
    AddSubtree(nodes, leaves.subspan(leaves.size() / 2));
}

void AddTree(TileBuilder& tile, const std::vector<MinMaxAABB>& boxes) {
    constexpr float kTreeUnitsAcross = 60000;
    const Vector3f size = tile.header.boundsMax - tile.header.boundsMin;
    tile.header.treeQuantScale = kTreeUnitsAcross / std::max({size.x, size.y, size.z});
    std::vector<BVTreeNode> leaves;
    for (const MinMaxAABB& box : boxes) {
        // Quantizing reads the header, so its bounds and scale must be set by now. The leaf's
        // number is the polygon's index, as boxes and polygons were added in the same order.
        leaves.push_back(quantizeBox(tile.header, box.min, box.max));
        leaves.back().i = int(leaves.size()) - 1;
    }
    AddSubtree(tile.treeNodes, leaves);
}

void FillHeader(TileHeader& header, const NavMeshPlan& plan, Cell cell, const MinMaxAABB& ground) {
    std::tie(header.x, header.y) = cell;
    header.flags = plan.hasHeightMesh ? NAV_TILE_HAS_HEIGHT_MESH : 0;
    header.agentHeight = plan.agentHeight;
    header.agentRadius = plan.agentRadius;
    header.agentClimb = plan.agentClimb;
    header.boundsMin = plan.origin + Vector3f{float(header.x), 0, float(header.y)} * plan.tileSize;
    header.boundsMax = header.boundsMin + Vector3f{plan.tileSize, 0, plan.tileSize};
    // Height comes from the ground, not the grid: ground from 0 to 3 with a climb of 0.4 and a
    // height of 2 gives -0.4 to 5.
    header.boundsMin.y = ground.min.y - plan.agentClimb;
    header.boundsMax.y = ground.max.y + plan.agentHeight;
}

void AddConnector(TileBuilder& tile, const NavMeshPlan::Connector& connector, float agentRadius) {
    Nav::Polygon polygon = MakePolygon(connector.area, NAV_POLY_CONNECTOR);
    polygon.vertexCount = 2;
    const OffMeshConnector record{.start = connector.start,
                                  .end = connector.end,
                                  .radius = agentRadius,
                                  .flags = connector.bothWays ? NAV_CONNECTOR_BOTH_WAYS : uint8_t(0),
                                  .side = tile.header.sideOf(connector.end)};
    tile.addConnector(record, polygon, connector.start, connector.end);
}

/// Room for links to other tiles: an edge on the border may meet four polygons, and any connector may end here.
int CountSpareLinks(const NavMeshPlan& plan, const TileBuilder& tile) {
    int count = int(plan.connectors.size());
    for (const Nav::Polygon& polygon : tile.polygons)
        for (uint16_t across : polygon.edgeNeighbours) count += across & NAV_EDGE_PORTAL ? 3 : 0;
    return count;
}

TileBlob WriteTile(const NavMeshPlan& plan, Cell cell, const TilePlan& planned) {
    TileBuilder tile;
    std::vector<MinMaxAABB> boxes;
    for (const NavMeshPlan::Polygon& polygon : planned.polygons)
        boxes.push_back(AddGround(tile, polygon, plan.tileSize));
    const MinMaxAABB ground = std::accumulate(boxes.begin(), boxes.end(), MinMaxAABB(), MinMaxAABB::Combine);
    FillHeader(tile.header, plan, cell, ground);
    findNeighbours(tile.polygons, tile.vertices.size());
    tile.markPortals();
    AddTree(tile, boxes);
    // Connectors come after the ground polygons, which WriteTileSet relies on for their handles,
    // and after the header, which gives the side of their end.
    for (size_t index : planned.connectors) AddConnector(tile, plan.connectors[index], plan.agentRadius);
    return tile.write(CountSpareLinks(plan, tile));
}

std::map<Cell, TilePlan> SortIntoTiles(const NavMeshPlan& plan) {
    std::map<Cell, TilePlan> tiles;
    for (const NavMeshPlan::Polygon& polygon : plan.polygons)
        if (FitsItsTile(plan, polygon.corners))
            tiles[CellOf(plan, MiddleOf(polygon.corners))].polygons.push_back(polygon);
        else
            ReportError("Polygon %td of the navigation mesh must have 3 to 6 corners, all in one tile.",
                        &polygon - plan.polygons.data());
    for (auto& [cell, tile] : tiles)
        tile.polygons = CutWhereEdgesMeetInPart(tile.polygons, GetWeldingDistance(plan.tileSize));
    for (size_t index = 0; index < plan.connectors.size(); ++index) {
        const Cell start = CellOf(plan, plan.connectors[index].start), end = CellOf(plan, plan.connectors[index].end);
        const bool areNear = std::abs(start.first - end.first) <= 1 && std::abs(start.second - end.second) <= 1;
        // Testing with contains first also keeps tiles[start] from creating a tile without
        // polygons, for which AddSubtree would have no leaf to start from.
        if (areNear && tiles.contains(start) && tiles.contains(end))
            tiles[start].connectors.push_back(index);
        else
            ReportError("Connector %zu of the navigation mesh must end in the tile where it starts, or in one that "
                        "touches it, and both must have polygons.",
                        index);
    }
    return tiles;
}

template <class T> void Append(std::vector<uint8_t>& bytes, const T& record) {
    // Copies the record's memory as it is, so T must be trivially copyable.
    const auto* first = reinterpret_cast<const uint8_t*>(&record);
    std::copy_n(first, sizeof record, std::back_inserter(bytes));
}
} // namespace

WrittenTileSet WriteTileSet(const NavMeshPlan& plan) {
    constexpr size_t kMostTiles = 1024; // a handle has no bits for more
    const std::map<Cell, TilePlan> tiles = SortIntoTiles(plan);
    WrittenTileSet set;
    set.connectorHandles.resize(plan.connectors.size());
    const auto isTooFull = [](const auto& tile) {
        return tile.second.polygons.size() + tile.second.connectors.size() > 1 << kPolygonBits;
    };
    if (tiles.size() > kMostTiles || std::ranges::any_of(tiles, isTooFull)) {
        ReportError("A navigation mesh holds %zu tiles of %d polygons at most. Choose another tile size.", kMostTiles,
                    1 << kPolygonBits);
        return set;
    }

    const int capacity = int(std::bit_ceil(tiles.size()));
    const NavMeshSetup setup{plan.origin, plan.tileSize, plan.tileSize, capacity, 1 << kPolygonBits};
    Append(set.bytes, TileSetHeader{.tileCount = int(tiles.size()), .setup = setup});
    // The slot takes as many bits as the capacity needs, and the generation lies right above. With
    // 5 tiles the capacity is 8, so the first handle is 8 << 12 = 32768 and the next is 36864.
    PolyHandle handle = PolyHandle(capacity) << kPolygonBits; // generation 1, slot 0
    for (const auto& [cell, tile] : tiles) {
        const TileBlob blob = WriteTile(plan, cell, tile);
        Append(set.bytes, TileSetEntry{handle, int(blob.size)});
        set.bytes.insert(set.bytes.end(), blob.memory.get(), blob.memory.get() + blob.size);
        // In a tile with 10 ground polygons, the second connector has the polygon index 11.
        for (size_t i = 0; i < tile.connectors.size(); ++i)
            set.connectorHandles[tile.connectors[i]] = handle | PolyHandle(tile.polygons.size() + i);
        handle += 1 << kPolygonBits;
    }
    return set;
}
