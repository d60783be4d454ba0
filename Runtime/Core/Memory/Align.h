#pragma once
#include <cstddef>

/// The alignment is a power of two.
constexpr size_t AlignUp(size_t value, size_t align) { return (value + align - 1) & ~(align - 1); }
