#pragma once
#include "Samples/Workshop/Workshop.h"

// The island's ground, in world coordinates. The sea is at y = 0, and the two terrains meet at x = 0.

/// The meadow lies around the origin. It is level, and no tree stands on it.
constexpr float kMeadowHeight = 3, kMeadowRadius = 12;

float IslandHeight(float x, float z);

struct IslandHalf {
    PackedObject data; // the half's TerrainData
    Ref<Transform> place;
};
std::array<IslandHalf, 2> MakeLandscape(const Ref<Transform>& scene); // the west, then the east
