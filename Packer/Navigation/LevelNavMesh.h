#pragma once
#include "Packer/FieldValue.h"
#include "Packer/Navigation/TileWriter.h"

struct TerrainUnderNavMesh {
    UlmarEngine::Vector3 position;
    PackedObject terrainData;
};

/// Makes the asset and names it in this level's NavMeshSettings. Agents take their height from the terrains, where
/// these are nearer than the polygons.
void SetLevelNavMesh(const WrittenTileSet& tiles, const std::vector<TerrainUnderNavMesh>& terrains = {});
