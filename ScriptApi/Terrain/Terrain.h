#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Terrain/TerrainData.h"
#include "ScriptApi/Terrain/TreeInstance.h"

namespace UlmarEngine {

/// Bits.
enum class TerrainChangedFlags {
    NoChange = 0,
    Heightmap = 1,
    TreeInstances = 2,
    DelayedHeightmapUpdate = 4,
    FlushEverythingImmediately = 8,
    RemoveDirtyDetailsImmediately = 16,
    WillBeDestroyed = 256,
};

/// Bits.
enum class TerrainRenderFlags { heightmap = 1, trees = 2, details = 4, all = 7 };

/// Draws a TerrainData, with its first corner at the game object's position; rotation and scale are ignored. A
/// TerrainCollider beside it makes it solid.
///
/// Its stored fields are the authority: a getter returns what was set, also where the engine uses a clamped value.
class Terrain : public ScriptBehaviour {
public:
    static void Describe(Description<Terrain>& type);
    ~Terrain() override;

    static Ref<GameObject> CreateTerrainGameObject(const Ref<TerrainData>& assignTerrain); ///< with a collider
    static Ref<Terrain> activeTerrain();         ///< the one enabled last; null once that is disabled
    static Array<Ref<Terrain>> activeTerrains(); ///< in the order of enabling

    Ref<TerrainData> terrainData() const;
    void SetTerrainData(const Ref<TerrainData>& value);

    // The ground
    float heightmapPixelError() const; ///< how far it may be drawn from where it is
    void SetHeightmapPixelError(float value);
    int32_t heightmapMaximumLOD() const; ///< each step above 0 halves the finest resolution
    void SetHeightmapMaximumLOD(int32_t value);
    float basemapDistance() const; ///< beyond it, one blended texture stands in for the splats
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
    float treeCrossFadeLength() const; ///< over which a mesh flattens into its billboard
    void SetTreeCrossFadeLength(float value);
    int32_t treeMaximumFullLODCount() const; ///< has no effect
    void SetTreeMaximumFullLODCount(int32_t value);

    // Grass and small meshes
    float detailObjectDistance() const;
    void SetDetailObjectDistance(float value);
    float detailObjectDensity() const; ///< from 0 to 1
    void SetDetailObjectDensity(float value);
    bool collectDetailPatches() const; ///< false: all their meshes are built at once, and kept
    void SetCollectDetailPatches(bool value);

    bool drawTreesAndFoliage() const;
    void SetDrawTreesAndFoliage(bool value);
    TerrainRenderFlags editorRenderFlags() const;
    void SetEditorRenderFlags(TerrainRenderFlags value);

    Vector3 GetPosition() const;
    float SampleHeight(const Vector3& worldPosition) const; ///< above the terrain's own position
    /// The terrains towards -x, +z, +x and -z, whose levels of detail and light should match. Tell those too.
    void SetNeighbors(const Ref<Terrain>& left, const Ref<Terrain>& top, const Ref<Terrain>& right,
                      const Ref<Terrain>& bottom);
    void AddTreeInstance(const TreeInstance& instance); ///< to the asset, and on the ground
    /// Position and radius run from 0 to 1 across the terrain; -1 stands for every kind.
    void RemoveTrees(const Vector2& position, float radius, int32_t prototypeIndex);
    void ApplyDelayedHeightmapModification();
    void Flush(); ///< all that was built for drawing is built again

    void OnEnable();
    void OnDisable();

private:
    static void ReconnectTerrainData();
    void OnDestroy();
    void OnTerrainChanged(TerrainChangedFlags flags);
    void ShiftLightmapIndex(int32_t offset);

    void* InstanceObject() const; ///< made on first use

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
