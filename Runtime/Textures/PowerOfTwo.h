#pragma once

/// For the sides of textures. Unlike std::has_single_bit, true for 0: an empty texture needs no padding.
constexpr bool IsPowerOfTwo(int size) { return (size & (size - 1)) == 0; }
