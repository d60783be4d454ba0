/*
 * Puts the tile bytes and a heightmap for each terrain into a NavMesh asset and makes it the
 * level's mesh.
 */
#include "Packer/Navigation/LevelNavMesh.h"
#include "Packer/Authoring.h"

void SetLevelNavMesh(const WrittenTileSet& tiles, const std::vector<TerrainUnderNavMesh>& terrains) {
    std::vector<FieldValue> heightmaps;
    for (const TerrainUnderNavMesh& terrain : terrains) heightmaps.push_back({terrain.position, terrain.terrainData});
    // Built from a range, the string keeps zero bytes.
    const std::string bytes(tiles.bytes.begin(), tiles.bytes.end());
    const PackedObject asset = MakeAsset("NavMesh", "NavMesh", {{"m_MeshData", bytes}, {"m_Heightmaps", heightmaps}});
    SetFields(GetManager("NavMeshSettings"), {{"m_NavMesh", asset}});
}
