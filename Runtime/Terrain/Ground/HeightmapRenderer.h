#pragma once
#include "Runtime/Meshes/SubMesh.h"
#include "Runtime/Terrain/Ground/PatchIndexBufferCache.h"
#include "Runtime/Terrain/Ground/SplatMaterialSet.h"

class Camera;
class Heightmap;
class VBO;
class VertexChannelBindings;

/// Draws one terrain's ground for one camera, as a restricted quadtree: a patch is split while its geometric error
/// exceeds the pixel error, and patches that touch differ by one level at most.
///
/// Each frame: SelectLOD for all terrains, then SetNeighbour and Stitch for all, then Submit. It must live until the
/// camera has drawn, and so must its neighbours.
class HeightmapRenderer {
public:
    enum PatchState : uint8_t { kHidden, kSplit, kDrawn }; // hidden means that an ancestor is drawn

    struct Patch {
        VBO* mesh = nullptr; // taken from the pool when the patch is first drawn
        SubMesh subMesh;     // its bounds are relative to the terrain
        AABB worldBounds;
        float error = 1;
        int edgeMask = -1; // see PatchIndexBufferCache
        int x = 0, y = 0, level = 0;
        PatchState state = kHidden, previousState = kHidden; // `previousState` is that of the last Submit
        bool isNear = false;                                 // drawn with the splats; far patches use the base map
        bool needsVertices = false, needsIndices = false;
    };

    HeightmapRenderer(TerrainData& data, const Vector3f& position, int lightmapIndex);
    ~HeightmapRenderer();
    HeightmapRenderer(const HeightmapRenderer&) = delete;

    /// `maximumLOD` is the finest level that may be drawn. Resets the neighbours.
    void SelectLOD(const Camera& camera, int maximumLOD, float pixelError, float basemapDistance);
    void SetNeighbour(PatchEdge edge, HeightmapRenderer* neighbour);
    void Stitch();
    void Submit(Camera& camera, int layer, bool castShadows, Material* materialTemplate);
    /// Draws with the current pass. The patch's mesh is filled first if needed.
    void DrawPatch(Patch& patch, const VertexChannelBindings& channels);

    // Called after the height map has changed
    void RecomputeErrors();
    void RecomputeBounds();
    void Reload();

    void ReleaseMeshes();
    void SetLightmapIndex(int index) { m_LightmapIndex = index; }

    const Heightmap* GetHeightmap() const; // null if the asset is destroyed
    const HeightmapRenderer* GetNeighbour(PatchEdge edge) const { return m_Neighbours[edge]; }
    std::span<const Patch> GetPatches() const { return m_Patches; }

private:
    struct Submission;
    struct FoundPatch {
        HeightmapRenderer* owner = nullptr;
        Patch* patch = nullptr;
        bool isLarger = false; // the neighbour has no patches as small as the one whose neighbour was wanted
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
    TerrainVector<Patch> m_Patches; // in the order of Heightmap::PatchIndex; the root is last
    TerrainVector<VBO*> m_MeshPool;
    SplatMaterialSet m_Materials;
    InstanceID m_NeighbourData[kPatchEdgeCount] = {}; // the assets whose heights the border's normals take in

    // Set by SelectLOD and SetNeighbour for each frame
    HeightmapRenderer* m_Neighbours[kPatchEdgeCount] = {};
    Vector3f m_CameraPosition;
    int m_LODLimit = 0;
    float m_LODFactor = 0; // distance at which an error of one world unit covers the allowed pixel error
    /// An orthographic view is as large everywhere as one in perspective at this distance. Otherwise infinite.
    float m_LongestSqrLODDistance = 0;
    float m_SqrBasemapDistance = 0;
};
