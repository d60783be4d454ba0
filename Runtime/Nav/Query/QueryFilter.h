#pragma once
#include "Runtime/Nav/Mesh/TileFormat.h"

namespace Nav {

/// Which polygons may be entered, and what a unit of length costs on each area.
struct QueryFilter {
    float costPerArea[kAreaCount];
    uint32_t passMask;

    explicit QueryFilter(uint32_t mask = 0xFFFFFFFF) : passMask(mask) { std::ranges::fill(costPerArea, 1.f); }
    bool passes(uint32_t polygonFlags) const { return polygonFlags & passMask; }
};

} // namespace Nav
