#pragma once
class LoadedObjectQueue;

/// The lightmaps of an added level go behind those that are there; its objects find them where they are now.
void MergeLightmaps(const LoadedObjectQueue& level);
