#pragma once
#include "Runtime/Nav/Mesh/TileFormat.h"

namespace Nav {

/// A list of links that is chained through PolyLink::next, for a range-based loop.
struct LinkChain {
    const PolyLink* pool = nullptr;
    uint32_t index = NAV_NO_LINK;

    const PolyLink* find(PolyHandle target) const {
        for (const PolyLink& link : *this)
            if (link.target == target) return &link;
        return nullptr;
    }

    struct End {};
    LinkChain begin() const { return *this; }
    End end() const { return {}; }
    bool operator==(End) const { return index == NAV_NO_LINK; }
    const PolyLink& operator*() const { return pool[index]; }
    void operator++() { index = pool[index].next; }
};

/// Moves the links that `matches` picks from the list at `head` to the free list.
void removeLinks(PolyLink* pool, uint32_t& head, uint32_t& freeHead, auto matches) {
    for (uint32_t* at = &head; *at != NAV_NO_LINK;) {
        const uint32_t index = *at;
        if (!matches(pool[index])) {
            at = &pool[index].next;
            continue;
        }
        *at = pool[index].next;
        pool[index].next = freeHead;
        freeHead = index;
    }
}

/// Records with a free list that is chained through their `next`. It grows when none is free.
template <class T> struct Pool {
    uint32_t freeHead = NAV_NO_LINK;
    Array<T> items;

    /// The index that the next take will return.
    uint32_t peek() const { return freeHead == NAV_NO_LINK ? uint32_t(items.size()) : freeHead; }
    uint32_t take(const T& item) {
        const uint32_t index = peek();
        if (freeHead == NAV_NO_LINK) items.emplace_back();
        freeHead = items[index].next;
        items[index] = item;
        return index;
    }
    void giveBack(uint32_t index) {
        items[index] = T();
        items[index].next = freeHead;
        freeHead = index;
    }
    void clear() {
        items.clear();
        freeHead = NAV_NO_LINK;
    }
};

/// A connector that was added to a loaded mesh. `start` and `end` are the points that were asked for.
struct RunTimeConnector : OffMeshConnector {
    uint32_t linkHead = NAV_NO_LINK; // only a free record has no links
    Vector3f snappedStart, snappedEnd;
    uint32_t polyFlags = 0;
    uint8_t area = 0;
    uint32_t next = NAV_NO_LINK;
};

using LinkPool = Pool<PolyLink>;
using ConnectorPool = Pool<RunTimeConnector>;

/// The run-time connectors that start in a tile, and the extra links that tie connectors to its polygons.
struct TileConnectorState {
    Array<uint32_t> polygonLinkHeads;
    LinkPool linkPool;
    ConnectorPool connectorPool;

    void reset(int polygonCount) {
        polygonLinkHeads.assign(polygonCount, NAV_NO_LINK);
        linkPool.clear();
        connectorPool.clear();
    }
    void pushLink(uint32_t& head, PolyLink link) {
        link.next = head;
        head = linkPool.take(link);
    }
    void dropLinks(uint32_t& head, auto matches) {
        removeLinks(linkPool.items.data(), head, linkPool.freeHead, matches);
    }
};

constexpr int NAV_TILE_OWNS_DATA = 1; // the blob is a TileBlob's memory, which the mesh frees when the tile leaves

/// A slot of a NavMesh; it is empty while `header` is null.
struct MeshTile : TileSections {
    uint32_t generation = 1;
    uint32_t freeLinkHead = NAV_NO_LINK;
    std::span<uint8_t> blob;
    int flags = 0;
    MeshTile* next = nullptr; // the next tile in the hash bucket, or the next free slot
    TileConnectorState extras;

    LinkChain linksOf(const Polygon& polygon) const { return {links, polygon.linkHead}; }
    /// Drops the link if the tile has no room for another.
    void pushLink(Polygon& polygon, PolyLink link) {
        const uint32_t index = freeLinkHead;
        if (index == NAV_NO_LINK) return;
        freeLinkHead = links[index].next;
        link.next = polygon.linkHead;
        links[index] = link;
        polygon.linkHead = index;
    }
};

} // namespace Nav
