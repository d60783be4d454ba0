#pragma once
#include <bit>
#include <cassert>
#include <cstddef>

constexpr size_t AlignUp(size_t value, size_t align) {
    assert(std::has_single_bit(align));
    return (value + align - 1) & ~(align - 1);
}

/// Rounds a requested alignment up to what allocators take: a power of two, 16 at least.
constexpr size_t RoundAlignment(size_t align) { return align <= 16 ? 16 : std::bit_ceil(align); }
