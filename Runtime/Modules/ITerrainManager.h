#pragma once
#include "Runtime/Core/Containers/DynamicArray.h"
#include "Runtime/Math/Vector3.h"
#include <cstdint>
#include <span>

class Heightmap;
class Object;
class TerrainInstance;
struct AABB;
struct SceneNode;
namespace PhysicsKit {
class HeightField;
}

/// Terrains, for cameras, colliders, navigation and scripts. Main thread only.
class ITerrainManager {
public:
    virtual ~ITerrainManager() = default;

    // For the terrain collider
    virtual PhysicsKit::HeightField* GetPhysicsHeightField(Heightmap& heightmap) = 0; // null without physics
    virtual int GetPhysicsMaterialIndex(Heightmap& heightmap) = 0;                    // 0 without a physic material
    virtual Vector3f GetHeightmapSize(Heightmap& heightmap) = 0;

    /// Gives the world height of the terrain at a point. Returns false if the object isn't a TerrainData or the point
    /// lies beside the terrain. It only reads, so worker threads may call it too.
    virtual bool SampleHeightAt(Object* terrainData, const Vector3f& terrainPosition, const Vector3f& worldPosition,
                                float& height) = 0;

    // For the current camera, while it culls
    /// Picks the levels of detail of the terrains on these layers, and submits their patches, details and trees.
    virtual void RenderTerrainsForCamera(uint32_t cullingMask) = 0;
    /// Appends the trees that are drawn as meshes: a node and its world bounds for each.
    virtual void CollectTreeMeshRenderers(DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds) = 0;
    virtual void CameraHasDrawn() = 0; // submitted and appended renderers may now be freed

    // The enabled terrains
    virtual void AddTerrain(TerrainInstance& terrain) = 0;    // makes it the active one, even if it is listed
    virtual void RemoveTerrain(TerrainInstance& terrain) = 0; // if it was the active one, there is none then
    virtual TerrainInstance* GetActiveTerrain() = 0;
    virtual std::span<TerrainInstance* const> GetActiveTerrains() = 0; // in the order of enabling
    virtual void SetLightmapIndexForAll(int index) = 0;
    virtual void ReleaseGraphicsResources() = 0;
    virtual void RestoreGraphicsResources() = 0;
};
