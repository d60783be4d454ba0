#pragma once
#include "Runtime/Core/Memory.h"

/// A stable least-significant-byte radix sort that yields an order and moves no keys. Each sort starts from the order
/// of the one before, so the last keys sorted are the primary ones.
class RadixSorter {
public:
    explicit RadixSorter(size_t count);

    /// The indices of the keys, smallest key first; valid until the next sort.
    std::span<const uint32_t> Sort(std::span<const uint32_t> keys);

private:
    Vector<uint32_t, MemLabel::Geometry> m_Ranks, m_NextRanks;
};
