#pragma once
#include "Runtime/Meshes/SubMesh.h"
#include "Runtime/Terrain/Ground/PatchIndexBufferCache.h"
#include "Runtime/Terrain/Ground/SplatMaterialSet.h"

class Camera;
class Heightmap;
class VBO;
class VertexChannelBindings;

/// Draws one terrain's ground for one camera, as a restricted quadtree: a patch is split while its geometric error
/// would show on the screen, and patches that touch differ by one level at most.
///
/// Each frame: SelectLOD for all terrains, then SetNeighbour and Stitch for all, then Submit. It has to live until the
/// camera has drawn, and so have its neighbours.
class HeightmapRenderer {
public:
    enum PatchState : uint8_t { kHidden, kSplit, kDrawn }; // hidden: an ancestor is drawn

    struct Patch {
        VBO* mesh = nullptr; // from the pool, once the patch is really drawn
        SubMesh subMesh;     // its bounds are relative to the terrain
        AABB worldBounds;
        float error = 1;
        int edgeMask = -1; // see PatchIndexBufferCache
        int x = 0, y = 0, level = 0;
        PatchState state = kHidden, previousState = kHidden; // previous: as it was last submitted
        bool isNear = false;                                 // drawn with the splats, and not with the base map
        bool needsVertices = false, needsIndices = false;
    };

    HeightmapRenderer(TerrainData& data, const Vector3f& position, int lightmapIndex);
    ~HeightmapRenderer();
    HeightmapRenderer(const HeightmapRenderer&) = delete;

    /// `maximumLOD` is the finest level that may be drawn. It forgets the neighbours.
    void SelectLOD(const Camera& camera, int maximumLOD, float pixelError, float basemapDistance);
    void SetNeighbour(PatchEdge edge, HeightmapRenderer* neighbour) { m_Neighbours[edge] = neighbour; }
    void Stitch();
    void Submit(Camera& camera, int layer, bool castShadows, Material* materialTemplate);
    /// With the pass that is set up. The patch's mesh is filled first where that is needed.
    void DrawPatch(Patch& patch, const VertexChannelBindings& channels);

    // After the height map has changed
    void RecomputeErrors();
    void RecomputeBounds();
    void Reload();

    void ReleaseMeshes();
    void SetLightmapIndex(int index) { m_LightmapIndex = index; }

    const Heightmap* GetHeightmap() const; // null when the asset is gone
    const HeightmapRenderer* GetNeighbour(PatchEdge edge) const { return m_Neighbours[edge]; }
    std::span<const Patch> GetPatches() const { return m_Patches; }

private:
    struct Submission;
    struct FoundPatch {
        HeightmapRenderer* owner = nullptr;
        Patch* patch = nullptr;
    };

    void BuildQuadtree();
    Patch& GetPatch(int x, int y, int level);
    Patch& GetParent(const Patch& patch) { return GetPatch(patch.x / 2, patch.y / 2, patch.level + 1); }
    void ForEachChild(const Patch& patch, auto function);
    FoundPatch FindNeighbourPatch(const Patch& patch, PatchEdge edge);

    void SelectPatch(Patch& patch);
    void MarkDrawn(Patch& patch, float sqrDistance);
    void HideChildren(const Patch& patch);
    void StitchPatch(Patch& patch);
    void MakeDrawn(const Patch& patch);

    void VisitPatch(Patch& patch, const Submission& submission);
    void UpdateDrawnPatch(Patch& patch);
    void SubmitPatch(Patch& patch, const Submission& submission);
    void ReleaseSubtree(Patch& patch);
    void ReturnMesh(Patch& patch);

    const PPtr<TerrainData> m_TerrainData;
    const Vector3f m_Position;
    int m_LightmapIndex;
    int m_Levels = 0;
    TerrainVector<Patch> m_Patches; // as the height map orders them: the root is last
    TerrainVector<VBO*> m_MeshPool;
    SplatMaterialSet m_Materials;

    // Of this frame
    HeightmapRenderer* m_Neighbours[kPatchEdgeCount] = {};
    Vector3f m_CameraPosition;
    int m_LODLimit = 0;
    float m_LODFactor = 0; // the distance at which an error of one unit shows as the pixel error
    float m_SqrBasemapDistance = 0;
};
