#pragma once
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Terrain/Ground/PatchIndexBufferCache.h"
#include "Runtime/Terrain/TerrainFlags.h"
#include "Runtime/Terrain/TerrainVector.h"
#include <memory>

class Camera;
class GameObject;
class Material;
class TerrainData;
class TerrainManager;
struct TerrainCameraRenderers;
struct TreeInstance;

/// Settings that take effect at the next cull. Distances are in world units.
struct TerrainSettings {
    float heightmapPixelError = 5; // greatest geometric error of the drawn ground, in pixels
    int heightmapMaximumLOD = 0;   // the finest level that is drawn
    float basemapDistance = 1000;
    float treeDistance = 5000, treeBillboardDistance = 50, treeCrossFadeLength = 5;
    int treeMaximumFullLODCount = 50; // has no effect
    float detailObjectDistance = 80;
    bool castShadows = true, drawTreesAndFoliage = true, collectDetailPatches = true;
    PPtr<Material> materialTemplate{0};
    int editorRenderFlags = kAllTerrainParts;
};

/// The engine's side of a script's Terrain component: an asset at a game object's position, with renderers for each
/// camera that looks at it. The TerrainManager makes and owns it. Without an asset it does nothing. Main thread only.
class TerrainInstance : public Labeled<MemLabel::Terrain> {
public:
    static constexpr int kLightmapSize = 1024;
    static constexpr uint32_t kMaxUnusedFrames = 100; // frames until a camera's unused renderers are freed

    TerrainInstance(TerrainManager& manager, GameObject& gameObject);
    ~TerrainInstance();

    TerrainSettings settings;

    GameObject* GetGameObject() const;
    Vector3f GetPosition() const;
    TerrainData* GetTerrainData() const;
    void SetTerrainData(TerrainData* data);
    float GetDetailObjectDensity() const { return m_DetailObjectDensity; }
    void SetDetailObjectDensity(float density); // from 0 to 1
    int GetLightmapIndex() const { return m_LightmapIndex; }
    void SetLightmapIndex(int index); // -1 for none; one that is out of range is reported, and draws as none
    void SetNeighbors(TerrainInstance* left, TerrainInstance* top, TerrainInstance* right, TerrainInstance* bottom);

    void OnEnable();
    void OnDisable();
    void OnTerrainChanged(int flags);
    void Flush(); // gives all cameras new renderers

    float SampleHeight(const Vector3f& worldPosition) const; // relative to the terrain's position
    void ApplyDelayedHeightmapModification();
    void AddTreeInstance(const TreeInstance& tree);
    void RemoveTrees(const Vector2f& position, float radius, int prototypeIndex);

    // Called by the manager
    bool IsOnLayers(uint32_t cullingMask) const;
    void PrepareToCull(); // applies a move and the asset's changes, and drops unused renderers
    /// Null if the camera doesn't render the terrain's layer, or has no renderers yet.
    TerrainCameraRenderers* FindRenderers(const Camera& camera) const;
    TerrainCameraRenderers* GetOrCreateRenderers(const Camera& camera);
    TerrainInstance* GetNeighbor(PatchEdge edge) const { return m_Neighbors[edge]; }
    void ForgetNeighbor(const TerrainInstance& neighbor);
    void ReleaseMeshes();

private:
    int GetDrawnLightmapIndex() const;
    void ApplyPendingChanges();
    void UpdateTreeRenderers(bool wasOneAdded);

    TerrainManager& m_Manager;
    const PPtr<GameObject> m_GameObject;
    PPtr<TerrainData> m_TerrainData{0};
    float m_DetailObjectDensity = 1;
    int m_LightmapIndex = -1;
    bool m_IsEnabled = false;
    TerrainInstance* m_Neighbors[kPatchEdgeCount] = {};
    Vector3f m_LastPosition;
    int m_PendingChanges = 0; // TerrainChanged::Flags
    TerrainVector<std::unique_ptr<TerrainCameraRenderers>> m_Renderers;
};
