#pragma once
class LoadedObjectQueue;

/// Appends an added level's lightmaps to the current ones, and shifts the lightmap indices of its objects to match.
void MergeLightmaps(const LoadedObjectQueue& level);
