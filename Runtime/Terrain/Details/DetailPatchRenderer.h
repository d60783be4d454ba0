#pragma once
#include "Runtime/Core/Containers/NodePoolAllocator.h"
#include "Runtime/Shaders/PropertyBlock.h"
#include "Runtime/Terrain/Details/DetailDatabase.h"
#include <map>

class Camera;
class Material;

/// Draws one terrain's grass and small meshes for one camera. A patch has one mesh for each render mode, which is
/// built when the patch comes into range. It must live until the camera has drawn.
class DetailPatchRenderer {
public:
    DetailPatchRenderer(TerrainData& data, const Vector3f& position, int lightmapIndex);

    /// With `collectPatches`, only patches in range keep their meshes; otherwise all patches get meshes at the first
    /// call. Call DropAllPatches when the density changes.
    void Render(Camera& camera, int layer, bool collectPatches, float distance, float density);

    void DropAllPatches();
    void DropDirtyPatches();
    void SetLightmapIndex(int index) { m_LightmapIndex = index; }

private:
    struct CachedPatch {
        OwnedObject<Mesh> mesh; // null if nothing of this mode grows there
        int lastRequest = 0;    // m_RenderCount when the patch was last in range
        bool isVisible = false;
    };
    /// The key is x + y * patchCount.
    using PatchCache = std::map<int, CachedPatch, std::less<>, NodePoolAllocator<std::pair<const int, CachedPatch>>>;

    struct Mode {
        OwnedObject<Material> material;
        PropertyBlock properties; // shared by all its patches
        PatchCache patches;
    };
    struct View;

    bool PrepareMaterial(const DetailDatabase& database, DetailRenderMode mode);
    void RequestPatches(const DetailDatabase& database, DetailRenderMode mode, const View& view);
    void FillProperties(const DetailDatabase& database, DetailRenderMode mode, const View& view);
    void SubmitPatches(Mode& mode, Camera& camera, int layer);

    const PPtr<TerrainData> m_TerrainData;
    const Vector3f m_Position;
    int m_LightmapIndex;
    Mode m_Modes[kDetailRenderModeCount];
    int m_RenderCount = 0;
    float m_WaveTime = 0;
};
