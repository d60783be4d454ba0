#pragma once

/// Bits that tell a terrain's users what has changed: the argument of kOnTerrainChanged.
namespace TerrainChanged {
enum Flags : int {
    kNoChange = 0,
    kHeightmap = 1,
    kTreeInstances = 2,
    kDelayedHeightmapUpdate = 4,
    kFlushEverythingImmediately = 8,
    kRemoveDirtyDetailsImmediately = 16,
    kWillBeDestroyed = 256,
};
}

/// Bits for the parts of a terrain that are drawn.
enum TerrainParts : int { kTerrainHeightmap = 1, kTerrainTrees = 2, kTerrainDetails = 4, kAllTerrainParts = 7 };
