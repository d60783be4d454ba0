#pragma once
#include <cstdint>
#include <span>

/// The vertices that indices use: from the smallest index to one past the largest. Both 0 without indices.
struct IndexRange {
    uint32_t first = 0;
    uint64_t end = 0;
};
IndexRange FindIndexRange(std::span<const uint16_t> indices);
IndexRange FindIndexRange(std::span<const uint32_t> indices);
