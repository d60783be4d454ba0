#include "Runtime/Nav/Crowd/NeighbourGrid.h"
#include "Runtime/Math/FloatToInt.h"
#include <bit>
#include <cmath>

namespace Nav {

static constexpr uint16_t kEndOfChain = 0xFFFF;
static constexpr int kFarthestGridCell = 1 << 29; // differences stay within an int

void NeighbourGrid::init(int poolSize) {
    m_Pool.resize(std::min(poolSize, kMostEntries));
    m_Buckets.resize(std::bit_ceil(m_Pool.size()));
    clear(1, 1);
}

void NeighbourGrid::clear(float cellSizeX, float cellSizeZ) {
    std::ranges::fill(m_Buckets, kEndOfChain);
    m_Used = 0;
    m_HighestItem = 0;
    m_Bounds = {kFarthestGridCell, kFarthestGridCell, -kFarthestGridCell, -kFarthestGridCell};
    m_InverseCellSizeX = 1 / cellSizeX;
    m_InverseCellSizeZ = 1 / cellSizeZ;
}

NeighbourGrid::CellRange NeighbourGrid::cellsOf(const Box& box) const {
    const auto cell = [](float at) {
        return std::clamp(FloatToInt(std::floor(at)), -kFarthestGridCell, kFarthestGridCell);
    };
    return {cell(box.minX * m_InverseCellSizeX), cell(box.minZ * m_InverseCellSizeZ),
            cell(box.maxX * m_InverseCellSizeX), cell(box.maxZ * m_InverseCellSizeZ)};
}

size_t NeighbourGrid::bucketOf(int x, int z) const {
    return (uint32_t(x) * 73856093 ^ uint32_t(z) * 19349663) & (m_Buckets.size() - 1);
}

void NeighbourGrid::add(uint16_t item, const Box& box) {
    const CellRange cells = cellsOf(box);
    m_HighestItem = std::max(m_HighestItem, item);
    m_Bounds = {std::min(m_Bounds.minX, cells.minX), std::min(m_Bounds.minZ, cells.minZ),
                std::max(m_Bounds.maxX, cells.maxX), std::max(m_Bounds.maxZ, cells.maxZ)};
    for (int z = cells.minZ; z <= cells.maxZ; ++z)
        for (int x = cells.minX; x <= cells.maxX; ++x) {
            if (m_Used == m_Pool.size()) return;
            uint16_t& head = m_Buckets[bucketOf(x, z)];
            m_Pool[m_Used] = {item, head, uint16_t(x), uint16_t(z)};
            head = uint16_t(m_Used++);
        }
}

int NeighbourGrid::query(const Box& box, std::span<uint16_t> items, int order) const {
    CellRange cells = cellsOf(box);
    cells = {std::max(m_Bounds.minX, cells.minX), std::max(m_Bounds.minZ, cells.minZ),
             std::min(m_Bounds.maxX, cells.maxX), std::min(m_Bounds.maxZ, cells.maxZ)};
    constexpr int kWordBits = 64;
    uint64_t reported[kMostEntries / kWordBits + 1]; // a bit for each item
    std::fill_n(reported, m_HighestItem / kWordBits + 1, 0);

    size_t count = 0;
    for (int row = 0; row <= cells.maxZ - cells.minZ; ++row)
        for (int column = 0; column <= cells.maxX - cells.minX; ++column) {
            const int x = order & kDescendingX ? cells.maxX - column : cells.minX + column;
            const int z = order & kDescendingZ ? cells.maxZ - row : cells.minZ + row;
            for (uint16_t i = m_Buckets[bucketOf(x, z)]; i != kEndOfChain; i = m_Pool[i].next) {
                const Entry& entry = m_Pool[i];
                if (entry.x != uint16_t(x) || entry.z != uint16_t(z)) continue;
                if (count == items.size()) return int(count);
                uint64_t& word = reported[entry.item / kWordBits];
                const uint64_t bit = uint64_t(1) << entry.item % kWordBits;
                items[count] = entry.item;
                count += !(word & bit); // branchless: the next item overwrites a repeated one
                word |= bit;
            }
        }
    return int(count);
}

} // namespace Nav
