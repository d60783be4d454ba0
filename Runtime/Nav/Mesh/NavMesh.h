#pragma once
#include "Runtime/Nav/Mesh/MeshTile.h"

namespace Nav {

/// Receives the polygons of one tile in batches.
class QueryCallback {
public:
    static constexpr int kBatchSize = 32;
    virtual void process(const MeshTile& tile, const PolyHandle* handles, const Polygon* const* polygons,
                         int count) = 0;

protected:
    ~QueryCallback() = default;
};

/// What a handle names: a polygon of a tile, a run-time connector, or nothing any more.
struct Element {
    const MeshTile* tile = nullptr;
    const Polygon* polygon = nullptr;
    const RunTimeConnector* connector = nullptr;

    explicit operator bool() const { return tile; }
    bool isConnector() const { return connector || polygon->isConnector(); }
    uint32_t flags() const { return polygon ? polygon->flags : connector ? connector->polyFlags : 0; }
    LinkChain ownLinks() const { return polygon ? tile->linksOf(*polygon) : LinkChain(); }
    /// From a polygon to run-time connectors, or from a run-time connector to the ground.
    LinkChain extraLinks() const {
        const TileConnectorState& extras = tile->extras;
        return {extras.linkPool.items.data(),
                polygon ? extras.polygonLinkHeads[polygon - tile->polygons] : connector->linkHead};
    }
};

struct NearestPolygon {
    PolyHandle handle = 0;
    Vector3f point;
};

/// Walkable ground as a grid of tiles, linked across their borders, and the off-mesh connectors between its points.
///
/// A handle holds the generation of its tile's slot, so it stops resolving when the tile leaves. Indices from a tile's
/// polygonCount on name its run-time connectors. Any number of threads may read the mesh while none changes it.
class NavMesh : public Allocated {
public:
    NavMesh() = default;
    NavMesh(const NavMesh&) = delete;
    ~NavMesh();

    // Call one of these two, once. The tiles of a set are checked and copied.
    Result setUp(const NavMeshSetup& setup, int tileSlots);
    Result loadTileSet(std::span<const uint8_t> set);

    /// With a lastHandle the tile takes that slot and generation. A failure changes nothing and leaves the blob to the
    /// caller.
    Result insertTile(std::span<uint8_t> blob, int flags, PolyHandle lastHandle = 0, PolyHandle* outHandle = nullptr);
    Result insertTile(TileBlob blob, PolyHandle lastHandle = 0);
    /// outBlob receives a blob that the mesh did not own.
    Result releaseTile(PolyHandle handle, std::span<uint8_t>* outBlob = nullptr);
    /// Gives a slot the tile that loadTileSet put there, under the next generation.
    Result restoreTileFromSet(std::span<const uint8_t> set, int slot);

    // Tiles
    struct Cell {
        int x, y;
    };
    using TileList = FixedList<MeshTile*, 32>;
    int tileSlotCount() const { return int(m_Tiles.size()); }
    const MeshTile& tileAtSlot(int slot) const { return m_Tiles[slot]; }
    Cell cellOfPoint(const Vector3f& point) const;
    TileList tilesInCell(Cell cell) const;
    TileList tilesBeside(const MeshTile& tile, uint8_t side) const; // for kNoSide, the other layers of its own cell
    MeshTile* tileInCell(Cell cell, int layer) const;

    // Handles
    uint32_t indexCapacity() const { return 1u << m_PolygonBits; } // polygons and run-time connectors of one tile
    uint32_t indexOf(PolyHandle handle) const { return handle & (indexCapacity() - 1); }
    uint32_t slotOf(PolyHandle handle) const { return handle >> m_PolygonBits & ((1u << m_SlotBits) - 1); }
    PolyHandle tileHandleOf(const MeshTile& tile) const {
        return (tile.generation << m_SlotBits | uint32_t(&tile - m_Tiles.data())) << m_PolygonBits;
    }
    const MeshTile* tileOfHandle(PolyHandle handle) const {
        const uint32_t slot = slotOf(handle);
        if (slot >= m_Tiles.size()) return nullptr;
        const MeshTile& tile = m_Tiles[slot];
        return tile.header && tile.generation == generationOf(handle) ? &tile : nullptr;
    }
    Element resolveHandle(PolyHandle handle) const {
        const MeshTile* tile = tileOfHandle(handle);
        if (!tile) return {};
        const uint32_t index = indexOf(handle), polygonCount = tile->header->polygonCount;
        if (index < polygonCount) return {tile, &tile->polygons[index], nullptr};
        const auto& connectors = tile->extras.connectorPool.items;
        const uint32_t slot = index - polygonCount;
        if (slot >= connectors.size() || connectors[slot].linkHead == NAV_NO_LINK) return {};
        return {tile, nullptr, &connectors[slot]};
    }
    /// False for run-time connectors.
    bool isHandleValid(PolyHandle handle) const { return resolveHandle(handle).polygon; }

    // Ground polygons whose boxes overlap center +- extents
    void gatherPolygons(const Vector3f& center, const Vector3f& extents, QueryCallback& callback) const;
    void gatherPolygonsInTile(const MeshTile& tile, const Vector3f& center, const Vector3f& extents,
                              QueryCallback& callback) const;
    NearestPolygon findNearestPolyInTile(const MeshTile& tile, const Vector3f& center, const Vector3f& extents) const;
    static Vector3f closestPointOnPolygon(const MeshTile& tile, const Polygon& polygon, const Vector3f& point);

    /// Both ends must lie in one tile of layer 0, or in two that are neighbours. Returns 0 if an end has no ground
    /// within an agent's reach.
    PolyHandle addRunTimeConnector(const Vector3f& start, const Vector3f& end, uint32_t userId, bool bothWays,
                                   uint32_t area);
    void removeRunTimeConnector(PolyHandle handle);
    void resetRunTimeConnectors(); // removes them all, without counting as a change
    const RunTimeConnector* runTimeConnectorOf(PolyHandle handle) const { return resolveHandle(handle).connector; }
    /// False only for a run-time connector that can't be entered from the polygon.
    bool isConnectorAttached(PolyHandle polygon, PolyHandle connector) const;

    // Connectors of both kinds
    const OffMeshConnector* connectorRecord(PolyHandle handle) const;
    Result connectorEndPoints(PolyHandle previous, PolyHandle connector, Vector3f& entry, Vector3f& exit) const;
    uint32_t connectorUserId(PolyHandle handle) const;      // 0 for anything else
    Result setConnectorCost(PolyHandle handle, float cost); // a negative cost stands for that of its area

    // Baked connectors
    int bakedConnectorIndex(PolyHandle handle) const;           // its index within its tile; -1 for anything else
    PolyHandle bakedConnectorHandle(int slot, int index) const; // 0 when there is none
    Result setConnectorEnabled(PolyHandle handle, bool enabled);
    Result setConnectorUserId(PolyHandle handle, uint32_t userId);

    /// Changes whenever a connector does, and is never 0. A path that was found under another count may be stale.
    uint32_t changeCount() const { return m_ChangeCount; }

private:
    uint32_t generationOf(PolyHandle handle) const { return handle >> (m_PolygonBits + m_SlotBits) & m_GenerationMask; }
    size_t bucketOf(Cell cell) const;
    MeshTile* takeSlot(PolyHandle lastHandle);
    void forEachNeighbour(const MeshTile& tile, auto visit) const {
        for (MeshTile* other : tilesBeside(tile, kNoSide)) visit(*other, kNoSide);
        for (uint8_t side = 0; side < kSideCount; ++side)
            for (MeshTile* other : tilesBeside(tile, side)) visit(*other, side);
    }
    void countChange() { m_ChangeCount = std::max(m_ChangeCount + 1, 1u); }

    void linkTile(MeshTile& tile);
    void linkInternalEdges(MeshTile& tile);
    void linkTileEdges(MeshTile& tile, const MeshTile& target, uint8_t side);
    void anchorConnectors(MeshTile& tile);
    void linkTargetConnectors(MeshTile& tile, MeshTile& target, uint8_t side);
    void anchorEnd(MeshTile& owner, const OffMeshConnector& connector, uint8_t end, MeshTile& ground, uint8_t side);
    void unlinkTile(MeshTile& tile, const MeshTile& target);

    NavMeshSetup m_Setup;
    Array<MeshTile> m_Tiles;
    Array<MeshTile*> m_Buckets; // a hash table by cell, whose size is a power of two
    MeshTile* m_FreeTiles = nullptr;
    uint32_t m_GenerationMask = 0, m_SlotBits = 0, m_PolygonBits = 0;
    uint32_t m_ChangeCount = 1;
    Cell m_MinCell{INT32_MAX, INT32_MAX}, m_MaxCell{INT32_MIN, INT32_MIN}; // the range of cells that ever held a tile
};

} // namespace Nav
