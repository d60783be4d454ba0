#pragma once
#include "Runtime/Modules/ITerrainManager.h"
#include "Runtime/Terrain/TerrainVector.h"
#include <memory>

class Camera;
class GameObject;
struct TerrainCameraRenderers;

/// Owns the terrains, and renders the enabled ones for each camera in stages: all choose their patches, then all stitch
/// them, then all submit their ground, details and trees.
///
/// Scripts run between a camera's cull and its drawing. The renderers and terrains that they flush or destroy are freed
/// only after the camera has drawn.
class TerrainManager final : public ITerrainManager, public Labeled<MemLabel::Terrain> {
public:
    TerrainManager();
    ~TerrainManager() override;

    TerrainInstance& CreateTerrain(GameObject& gameObject);
    void DestroyTerrain(const TerrainInstance* terrain); // ignored if the manager doesn't own it
    bool IsCameraDrawing() const { return m_IsCameraDrawing; }
    void Retire(std::unique_ptr<TerrainCameraRenderers> renderers); // frees them as soon as that is safe

    PhysicsKit::HeightField* GetPhysicsHeightField(Heightmap& heightmap) override;
    int GetPhysicsMaterialIndex(Heightmap& heightmap) override;
    Vector3f GetHeightmapSize(Heightmap& heightmap) override;
    bool SampleHeightAt(Object* terrainData, const Vector3f& terrainPosition, const Vector3f& worldPosition,
                        float& height) override;

    void RenderTerrainsForCamera(uint32_t cullingMask) override;
    void CollectTreeMeshRenderers(DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds) override;
    void CameraHasDrawn() override;

    void AddTerrain(TerrainInstance& terrain) override;
    void RemoveTerrain(TerrainInstance& terrain) override;
    TerrainInstance* GetActiveTerrain() override { return m_ActiveTerrain; }
    std::span<TerrainInstance* const> GetActiveTerrains() override { return m_EnabledTerrains; }

    void SetLightmapIndexForAll(int index) override;
    void ReleaseGraphicsResources() override;
    void RestoreGraphicsResources() override {} // meshes are filled when they are drawn

private:
    struct VisibleTerrain {
        TerrainInstance* terrain;
        TerrainCameraRenderers* renderers;
    };

    TerrainVector<std::unique_ptr<TerrainInstance>> m_Terrains;
    TerrainVector<TerrainInstance*> m_EnabledTerrains;
    TerrainInstance* m_ActiveTerrain = nullptr;

    bool m_IsCameraDrawing = false;
    TerrainVector<VisibleTerrain> m_VisibleTerrains; // those that the drawing camera sees
    TerrainVector<std::unique_ptr<TerrainCameraRenderers>> m_RetiredRenderers;
    TerrainVector<std::unique_ptr<TerrainInstance>> m_RetiredTerrains;
};

TerrainManager* GetTerrainManager(); // null while the area isn't running
