#pragma once

/// What a terrain's asset tells its users: bits, the argument of kOnTerrainChanged.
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

/// What is drawn of a terrain: bits.
enum TerrainParts : int { kTerrainHeightmap = 1, kTerrainTrees = 2, kTerrainDetails = 4, kAllTerrainParts = 7 };
