#pragma once
#include <bit>
#include <cstddef>

/// The sizes in which small blocks come: multiples of 16 up to 256, then eight steps to each power of two. So a larger
/// block wastes an eighth at most, and a size that is a multiple of a power of two has a class that is one too.
struct SizeClasses {
    static constexpr size_t kLargest = 64 << 10;
    static constexpr int kCount = 80;

    static constexpr int Find(size_t size) {
        size -= size != 0;
        const int highest = std::bit_width(size | 128) - 1;
        return int(size >> (highest - 3)) + (highest - 7) * 8;
    }
    static constexpr size_t GetSize(int sizeClass) {
        const int step = sizeClass < 16 ? 0 : sizeClass / 8 - 1;
        return size_t(sizeClass - step * 8 + 1) << (step + 4);
    }
};
static_assert(SizeClasses::Find(SizeClasses::kLargest) == SizeClasses::kCount - 1);
