#pragma once

/// Of a texture's side. Unlike std::has_single_bit it counts 0 as one: an empty texture needs no padding.
constexpr bool IsPowerOfTwo(int size) { return (size & (size - 1)) == 0; }
