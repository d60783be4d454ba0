#pragma once
#include "Runtime/Nav/Containers.h"

namespace Nav {

/// A spatial hash of boxes in the x/z plane, filled anew in every update. Any number of threads may query it.
class NeighbourGrid {
public:
    struct Box {
        float minX, minZ, maxX, maxZ;
    };
    enum Order { kAscending = 0, kDescendingX = 1, kDescendingZ = 2 }; // bit flags
    static constexpr int kMostEntries = 0xFFFF;

    void init(int poolSize); // an item takes one entry for each cell that it touches
    void clear(float cellSizeX, float cellSizeZ);
    void add(uint16_t item, const Box& box); // dropped when the pool is full
    /// The items of the cells that the box touches, each once.
    int query(const Box& box, std::span<uint16_t> items, int order = kAscending) const;

private:
    struct Entry {
        uint16_t item, next;
        uint16_t x, z; // the low bits of its cell
    };
    struct CellRange {
        int minX, minZ, maxX, maxZ;
    };
    CellRange cellsOf(const Box& box) const;
    size_t bucketOf(int x, int z) const;

    float m_InverseCellSizeX = 1, m_InverseCellSizeZ = 1;
    Array<Entry> m_Pool;
    size_t m_Used = 0;
    uint16_t m_HighestItem = 0;
    Array<uint16_t> m_Buckets;
    CellRange m_Bounds{};
};

} // namespace Nav
