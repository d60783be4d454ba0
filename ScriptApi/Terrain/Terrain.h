#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Terrain/TerrainData.h"
#include "ScriptApi/Terrain/TreeInstance.h"

namespace UlmarEngine {

/// What has changed, as bit flags.
enum class TerrainChangedFlags {
    NoChange = 0,
    Heightmap = 1,
    TreeInstances = 2,
    DelayedHeightmapUpdate = 4,
    FlushEverythingImmediately = 8,
    RemoveDirtyDetailsImmediately = 16,
    WillBeDestroyed = 256,
};

/// The parts that are drawn, as bit flags.
enum class TerrainRenderFlags { heightmap = 1, trees = 2, details = 4, all = 7 };

/// Draws a TerrainData, whose corner of least x and z lies at the game object's position; rotation and scale are
/// ignored. A TerrainCollider beside it makes it solid. The component's stored fields decide: a getter returns what was
/// set, even where the engine uses a clamped value.
class Terrain : public ScriptBehaviour {
public:
    static void Describe(Description<Terrain>& type);
    ~Terrain() override;

    /// Adds a TerrainCollider, too.
    static Ref<GameObject> CreateTerrainGameObject(const Ref<TerrainData>& assignTerrain);
    static Ref<Terrain> activeTerrain();         ///< the terrain that was enabled last; null once that is disabled
    static Array<Ref<Terrain>> activeTerrains(); ///< in the order of enabling

    Ref<TerrainData> terrainData() const;
    void SetTerrainData(const Ref<TerrainData>& value);

    // The ground
    /// Largest error on the screen that simplifying the ground may cause, in pixels.
    float heightmapPixelError() const;
    void SetHeightmapPixelError(float value);
    int32_t heightmapMaximumLOD() const; ///< each step above 0 halves the finest resolution
    void SetHeightmapMaximumLOD(int32_t value);
    float basemapDistance() const; ///< beyond this distance, one blended texture replaces the splat textures
    void SetBasemapDistance(float value);
    float splatmapDistance() const { return basemapDistance(); }
    void SetSplatmapDistance(float value) { SetBasemapDistance(value); }
    Ref<Material> materialTemplate() const;
    void SetMaterialTemplate(const Ref<Material>& value);
    bool castShadows() const;
    void SetCastShadows(bool value);
    int32_t lightmapIndex() const;
    void SetLightmapIndex(int32_t value);
    int32_t lightmapSize() const; ///< has no effect
    void SetLightmapSize(int32_t value);

    // Trees
    float treeDistance() const;
    void SetTreeDistance(float value);
    float treeBillboardDistance() const;
    void SetTreeBillboardDistance(float value);
    float treeCrossFadeLength() const; ///< the distance over which a mesh flattens into its billboard
    void SetTreeCrossFadeLength(float value);
    int32_t treeMaximumFullLODCount() const; ///< has no effect
    void SetTreeMaximumFullLODCount(int32_t value);

    // Grass and small meshes
    float detailObjectDistance() const;
    void SetDetailObjectDistance(float value);
    float detailObjectDensity() const; ///< from 0 to 1
    void SetDetailObjectDensity(float value);
    bool collectDetailPatches() const; ///< false builds all detail meshes at once, and keeps them
    void SetCollectDetailPatches(bool value);

    bool drawTreesAndFoliage() const;
    void SetDrawTreesAndFoliage(bool value);
    TerrainRenderFlags editorRenderFlags() const;
    void SetEditorRenderFlags(TerrainRenderFlags value);

    Vector3 GetPosition() const;
    float SampleHeight(const Vector3& worldPosition) const; ///< height above the terrain's own position
    /// The terrains towards -x, +z, +x and -z, whose levels of detail and light should match. Each of them needs the
    /// same call.
    void SetNeighbors(const Ref<Terrain>& left, const Ref<Terrain>& top, const Ref<Terrain>& right,
                      const Ref<Terrain>& bottom);

    // Trees are planted and felled in the asset, which a level that starts again may find still in memory. For a fresh
    // forest each time, give the Terrain and its TerrainCollider a copy of the asset first: Object::Instantiate.
    // Such a copy also shows another season: trees and grass look as their materials and pictures did when the asset
    // was loaded, so change those before.
    void AddTreeInstance(const TreeInstance& instance); ///< the tree stands on the ground, whatever its y
    /// Position and radius run from 0 to 1 across the terrain. A prototype index of -1 removes trees of every kind.
    void RemoveTrees(const Vector2& position, float radius, int32_t prototypeIndex);

    void ApplyDelayedHeightmapModification();
    void Flush(); ///< rebuilds everything that was built for drawing

    void OnEnable();
    void OnDisable();

private:
    struct Settings;
    static Settings s_Settings;

    static void ReconnectTerrainData();
    void OnDestroy();
    void OnTerrainChanged(TerrainChangedFlags flags);
    void ShiftLightmapIndex(int32_t offset);

    void* InstanceObject() const; ///< created on first use

    Ref<TerrainData> m_TerrainData;
    float m_TreeDistance = 5000, m_TreeBillboardDistance = 50, m_TreeCrossFadeLength = 5;
    int32_t m_TreeMaximumFullLODCount = 50;
    float m_DetailObjectDistance = 80, m_DetailObjectDensity = 1;
    float m_HeightmapPixelError = 5, m_SplatMapDistance = 1000;
    int32_t m_HeightmapMaximumLOD = 0;
    bool m_CastShadows = true;
    int32_t m_LightmapIndex = -1, m_LightmapSize = 1024;
    bool m_DrawTreesAndFoliage = true, m_CollectDetailPatches = true;
    Ref<Material> m_MaterialTemplate;
    mutable void* m_TerrainInstance = nullptr;
};

} // namespace UlmarEngine
