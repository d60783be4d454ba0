#include "Runtime/Meshes/IndexRange.h"
#include <algorithm>
#include <cstring>
#include <limits>
#include <type_traits>

// Every index of every mesh that is loaded passes here, so it takes 16 bytes at a time. The lanes are signed, with the
// top bit flipped, because baseline x86-64 has a minimum and a maximum for signed 16-bit lanes only.
template <class Index> static IndexRange FindRange(std::span<const Index> indices) {
    if (indices.empty()) return {};
    using Lane = std::make_signed_t<Index>;
    typedef Lane Lanes __attribute__((vector_size(16)));
    constexpr size_t kLaneCount = sizeof(Lanes) / sizeof(Lane);
    constexpr Lane kTopBit = std::numeric_limits<Lane>::min();

    Lanes lows = Lanes{} + Lane(indices[0] ^ kTopBit), highs = lows;
    size_t i = 0;
    for (; i + kLaneCount <= indices.size(); i += kLaneCount) {
        Lanes lanes;
        memcpy(&lanes, &indices[i], sizeof lanes);
        lanes ^= kTopBit;
        lows = lanes < lows ? lanes : lows;
        highs = lanes > highs ? lanes : highs;
    }
    Index low = indices[0], high = indices[0];
    for (size_t lane = 0; lane < kLaneCount; ++lane) {
        low = std::min(low, Index(lows[lane] ^ kTopBit));
        high = std::max(high, Index(highs[lane] ^ kTopBit));
    }
    for (; i < indices.size(); ++i) {
        low = std::min(low, indices[i]);
        high = std::max(high, indices[i]);
    }
    return {low, uint64_t(high) + 1};
}

IndexRange FindIndexRange(std::span<const uint16_t> indices) { return FindRange(indices); }
IndexRange FindIndexRange(std::span<const uint32_t> indices) { return FindRange(indices); }
