#pragma once
#include <bit>
#include <cstddef>

/// The alignment is a power of two.
constexpr size_t AlignUp(size_t value, size_t align) { return (value + align - 1) & ~(align - 1); }

/// Rounds a requested alignment up to what allocators take: a power of two, 16 at least.
constexpr size_t RoundAlignment(size_t align) { return align <= 16 ? 16 : std::bit_ceil(align); }
