#pragma once
#include "Samples/Levels/Island/Landscape.h"

/// A wall across the meadow, and sheep that graze on both sides of it. They walk through its gate; while that is shut,
/// they take turns at the creep or go round the wall's end.
void AddPasture(const Ref<Transform>& scene, const std::array<IslandHalf, 2>& halves);
