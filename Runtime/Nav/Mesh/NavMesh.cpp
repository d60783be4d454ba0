/*
 * Keeps the tiles of a mesh in a fixed set of slots and brings them in, takes them out and finds
 * them by grid cell. setUp fixes the layout of handles and chains the slots into a free list;
 * insertTile moves a slot from there to a hash bucket and links the tile to others, and
 * releaseTile undoes this under a new generation. loadTileSet and restoreTileFromSet read a packed
 * set through TileSetReader and insert copies of its tiles. A tile's next pointer serves both the
 * free list and the bucket, so a slot may be in just one of them.
 */
#include "Runtime/Nav/Mesh/NavMesh.h"
#include "Runtime/Math/FloatToInt.h"
#include <bit>
#include <cstring>

namespace Nav {

NavMesh::~NavMesh() {
    for (MeshTile& tile : m_Tiles)
        if (tile.flags & NAV_TILE_OWNS_DATA) TileBlob::Free()(tile.blob.data());
}

// The bits that hold the indices 0 to capacity - 1: 10 for 1000 or 1024, 0 for 1.
static int bitsFor(int32_t capacity) { return int(std::bit_width(uint32_t(std::max(capacity, 1) - 1))); }

Result NavMesh::setUp(const NavMeshSetup& setup, int tileSlots) {
    constexpr int kFewestGenerationBits = 10;
    const int slotBits = bitsFor(setup.tileCapacity), polygonBits = bitsFor(setup.polygonCapacity);
    // Slot, polygon and generation share 32 bits: 1024 tiles and 4096 polygons take 10 + 12 and
    // leave 10, just enough. The cap of 31 keeps the shift for the mask defined.
    const int generationBits = std::min(31, 32 - slotBits - polygonBits);
    if (generationBits < kFewestGenerationBits || tileSlots < 0 || !m_Tiles.empty()) return kBadArgument;
    // The negation also rejects NaN. cellOfPoint divides by both sizes.
    if (!(setup.tileSizeX > 0 && setup.tileSizeZ > 0)) return kBadArgument;

    m_Setup = setup;
    m_SlotBits = slotBits;
    m_PolygonBits = polygonBits;
    m_GenerationMask = (1u << generationBits) - 1;
    // bucketOf masks with the size less one, so it must be a power of two: 100 slots give 25,
    // rounded up to 32. Below 4 slots there is still one bucket.
    m_Buckets.assign(std::bit_ceil(uint32_t(tileSlots / 4)), nullptr);
    // The buckets and the free list point into this array, so it must not be resized later. The
    // slots are chained from the last to the first, so slot 0 is taken first.
    m_Tiles.resize(tileSlots);
    // A slot that no handle can name is never handed out.
    for (int slot = std::min(tileSlots, 1 << slotBits); slot-- > 0;)
        m_Tiles[slot].next = std::exchange(m_FreeTiles, &m_Tiles[slot]);
    return NAV_RESULT_OK;
}

// ---- tile sets

namespace {
// A cursor over the bytes of a set: each read shortens m_Rest, so the header has to be read first
// and then the entries in order.
class TileSetReader {
public:
    explicit TileSetReader(std::span<const uint8_t> set) : m_Rest(set) {}

    Result readHeader(TileSetHeader& header) {
        if (!read(header)) return kBadArgument;
        if (header.magic != kTileSetMagic) return NAV_RESULT_FAILED | NAV_BAD_MAGIC;
        if (header.version != kTileSetVersion) return NAV_RESULT_FAILED | NAV_BAD_VERSION;
        // As unsigned, a negative count is huge and fails. The check also bounds the count by the
        // bytes at hand before setUp allocates slots for it.
        return uint32_t(header.tileCount) <= m_Rest.size() / sizeof(TileSetEntry) ? NAV_RESULT_OK : kBadArgument;
    }

    /// The handle of an empty entry reads as 0.
    bool readEntry(PolyHandle& handle, std::span<const uint8_t>& bytes) {
        TileSetEntry entry;
        if (!read(entry) || uint32_t(entry.blobSize) > m_Rest.size()) return false;
        handle = entry.blobSize ? entry.tileHandle : 0;
        bytes = m_Rest.first(entry.blobSize);
        m_Rest = m_Rest.subspan(entry.blobSize);
        return true;
    }

private:
    template <class T> bool read(T& record) {
        if (m_Rest.size() < sizeof record) return false;
        // Copied because the bytes may not be aligned for the record.
        memcpy(&record, m_Rest.data(), sizeof record);
        m_Rest = m_Rest.subspan(sizeof record);
        return true;
    }
    std::span<const uint8_t> m_Rest;
};

TileBlob copyTile(std::span<const uint8_t> bytes) {
    TileBlob blob = TileBlob::allocate(bytes.size());
    if (blob.memory) memcpy(blob.memory.get(), bytes.data(), bytes.size());
    return blob;
}
} // namespace

Result NavMesh::loadTileSet(std::span<const uint8_t> set) {
    TileSetReader reader(set);
    TileSetHeader header;
    Result result = reader.readHeader(header);
    // A set without tiles succeeds but leaves the mesh without a setup.
    if (failed(result) || header.tileCount == 0) return result;

    result = setUp(header.setup, header.tileCount);
    for (int i = 0; i < header.tileCount && !failed(result); ++i) {
        PolyHandle handle;
        std::span<const uint8_t> bytes;
        if (!reader.readEntry(handle, bytes)) return kBadArgument;
        // The saved handle gives the tile its old slot and generation, so polygon handles stored
        // along with the set resolve again.
        if (handle) result = insertTile(copyTile(bytes), handle);
    }
    return result;
}

Result NavMesh::restoreTileFromSet(std::span<const uint8_t> set, int slot) {
    TileSetReader reader(set);
    TileSetHeader header;
    if (const Result result = reader.readHeader(header); failed(result)) return result;
    if (slot < 0 || slot >= tileSlotCount()) return NAV_RESULT_FAILED;

    // On an empty slot this fails without effect. From here on a failure leaves the slot empty.
    releaseTile(tileHandleOf(m_Tiles[slot]));
    for (int i = 0; i < header.tileCount; ++i) {
        PolyHandle handle;
        std::span<const uint8_t> bytes;
        if (!reader.readEntry(handle, bytes)) return kBadArgument;
        // The handle is made after the release, so it carries the advanced generation and handles
        // to the former tile stay stale.
        if (handle && int(slotOf(handle)) == slot) return insertTile(copyTile(bytes), tileHandleOf(m_Tiles[slot]));
    }
    return NAV_RESULT_FAILED;
}

// ---- tiles come and go

MeshTile* NavMesh::takeSlot(PolyHandle lastHandle) {
    // Points at the pointer that leads to a slot, so the head and a later slot are unchained
    // alike. If the slot that lastHandle names isn't free, the walk ends at null.
    MeshTile** at = &m_FreeTiles;
    if (lastHandle)
        while (*at && *at - m_Tiles.data() != slotOf(lastHandle)) at = &(*at)->next;
    MeshTile* tile = *at;
    if (!tile) return nullptr;
    *at = tile->next;
    // Generation 0 is not used, since in slot 0 it would give the tile a handle of 0, which stands
    // for none.
    if (lastHandle) tile->generation = std::max(generationOf(lastHandle), 1u);
    return tile;
}

Result NavMesh::insertTile(TileBlob blob, PolyHandle lastHandle) {
    if (!blob.memory) return kNoMemory;
    const Result result = insertTile(blob.bytes(), NAV_TILE_OWNS_DATA, lastHandle);
    // Ownership passes to the mesh only now; after a failure the blob still frees its memory.
    if (succeeded(result)) blob.memory.release();
    return result;
}

Result NavMesh::insertTile(std::span<uint8_t> blob, int flags, PolyHandle lastHandle, PolyHandle* outHandle) {
    if (const Result result = checkTile(blob); failed(result)) return result;
    const TileSections sections = TileSections::of(blob.data());
    const TileHeader& header = *sections.header;
    const Cell cell{header.x, header.y};
    // A polygon's index has to fit into its bits of a handle. This and the checks around it come
    // before the first change, so a failure leaves the mesh as it was.
    if (uint32_t(header.polygonCount) > indexCapacity()) return kBadArgument;
    if (tileInCell(cell, header.layer)) return NAV_RESULT_FAILED;
    MeshTile* tile = takeSlot(lastHandle);
    if (!tile) return kNoMemory;

    // Assigns just the sections, so the slot keeps its generation.
    static_cast<TileSections&>(*tile) = sections;
    tile->blob = blob;
    tile->flags = flags;
    tile->next = std::exchange(m_Buckets[bucketOf(cell)], tile);
    tile->extras.reset(header.polygonCount);
    m_MinCell = {std::min(m_MinCell.x, cell.x), std::min(m_MinCell.y, cell.y)};
    m_MaxCell = {std::max(m_MaxCell.x, cell.x), std::max(m_MaxCell.y, cell.y)};
    // The tile is in its bucket by now, so a lookup by cell finds it during the linking.
    linkTile(*tile);
    if (outHandle) *outHandle = tileHandleOf(*tile);
    return NAV_RESULT_OK;
}

Result NavMesh::releaseTile(PolyHandle handle, std::span<uint8_t>* outBlob) {
    if (!tileOfHandle(handle)) return kBadArgument;
    MeshTile& tile = m_Tiles[slotOf(handle)];
    // Needs the tile's header to find the neighbours, as does the bucket search below, so both
    // come before the blob is freed and the sections are cleared.
    forEachNeighbour(tile, [&](MeshTile& other, uint8_t) { unlinkTile(other, tile); });

    MeshTile** at = &m_Buckets[bucketOf({tile.header->x, tile.header->y})];
    while (*at != &tile) at = &(*at)->next;
    *at = tile.next;

    const bool ownsBlob = tile.flags & NAV_TILE_OWNS_DATA;
    if (ownsBlob) TileBlob::Free()(tile.blob.data());
    if (outBlob) *outBlob = ownsBlob ? std::span<uint8_t>() : tile.blob;

    static_cast<TileSections&>(tile) = {};
    tile.blob = {};
    tile.flags = 0;
    tile.extras.reset(0);
    // Handles to the old tile stop resolving. With 10 bits, 1023 + 1 wraps to 0 and becomes 1.
    tile.generation = std::max((tile.generation + 1) & m_GenerationMask, 1u);
    tile.next = std::exchange(m_FreeTiles, &tile);
    return NAV_RESULT_OK;
}

// ---- the grid

size_t NavMesh::bucketOf(Cell cell) const {
    // Unsigned arithmetic lets negative cells wrap around in a defined way.
    return (uint32_t(cell.x) * 0x8DA6B343 + uint32_t(cell.y) * 0xD8163841) & (m_Buckets.size() - 1);
}

NavMesh::Cell NavMesh::cellOfPoint(const Vector3f& point) const {
    const auto toCell = [](float cells) {
        // Floor rather than truncation keeps the cells beside the origin apart: with tiles of size
        // 10, an offset of -5 falls in cell -1 and 5 in cell 0.
        return std::clamp(FloatToInt(std::floor(cells)), -kFarthestCell, kFarthestCell);
    };
    const Vector3f offset = point - m_Setup.origin;
    return {toCell(offset.x / m_Setup.tileSizeX), toCell(offset.z / m_Setup.tileSizeZ)};
}

NavMesh::TileList NavMesh::tilesInCell(Cell cell) const {
    TileList tiles;
    // Before setUp there is no bucket to look in. Different cells can share a bucket, hence the
    // comparison of coordinates below.
    if (m_Buckets.empty()) return tiles;
    for (MeshTile* tile = m_Buckets[bucketOf(cell)]; tile; tile = tile->next)
        if (tile->header->x == cell.x && tile->header->y == cell.y) tiles.push(tile);
    return tiles;
}

NavMesh::TileList NavMesh::tilesBeside(const MeshTile& tile, uint8_t side) const {
    // Opposite sides are 4 apart: side 1 steps by (1, 1) and side 5 by (-1, -1).
    constexpr Cell kSteps[kSideCount] = {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};
    const Cell step = side == kNoSide ? Cell{0, 0} : kSteps[side];
    TileList tiles = tilesInCell({tile.header->x + step.x, tile.header->y + step.y});
    // For kNoSide the list holds the tile itself, which must not count as its own neighbour.
    tiles.count = int(std::remove(tiles.begin(), tiles.end(), &tile) - tiles.begin());
    return tiles;
}

MeshTile* NavMesh::tileInCell(Cell cell, int layer) const {
    for (MeshTile* tile : tilesInCell(cell))
        if (tile->header->layer == layer) return tile;
    return nullptr;
}

} // namespace Nav
