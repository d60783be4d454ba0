#pragma once
#include "Runtime/Terrain/Trees/MeshTrees.h"
#include "Runtime/Terrain/Trees/TreeImposterRenderer.h"
#include "Runtime/Terrain/Trees/TreePartition.h"
#include <optional>

class Light;

/// Draws one terrain's trees for one camera: as meshes up to the billboard distance, squashed ever flatter over the
/// cross-fade length, and as billboards up to the tree distance. Without render textures there are no billboards, and
/// when no prototype has a material it does nothing.
///
/// From Render until the camera has drawn, it has to live and its trees must not be reloaded.
class TerrainTreeRenderer {
public:
    struct Distances {
        float billboard, crossFadeLength, tree;
    };

    TerrainTreeRenderer(TreeDatabase& database, const Vector3f& position, int lightmapIndex);

    /// Submits the billboards, and poses the mesh trees. The lights are the directional ones.
    void Render(Camera& camera, std::span<Light* const> lights, int layer, Distances distances);
    void CollectMeshTreeRenderers(DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds); // of the last Render

    void ReloadTrees();
    void InjectTree(); // one was appended to the database
    void SetLightmapIndex(int index) { m_LightmapIndex = index; }

private:
    void Cull(const Camera& camera, const Distances& distances);
    void SetBillboardProperties(const Camera& camera);
    void DrawBillboards(Camera& camera, int layer);
    void DrawBillboardMesh(const TreeBillboards& billboards, Camera& camera, int layer);
    void ReleaseBillboardMeshes();

    const Forest m_Forest;
    int m_LightmapIndex;
    std::optional<TreeImposterRenderer> m_Imposters; // none while it does nothing
    std::unique_ptr<TreePartitionNode> m_Partition;  // none without trees
    MeshTrees m_MeshTrees;
    TreeCulling m_Culling;
    int m_RenderCount = 0;

    OwnedObject<Material> m_BillboardMaterial;
    PropertyBlock m_BillboardProperties;
    TerrainVector<TreePartitionNode*> m_LeavesWithMeshes;
    TreeBillboards m_SortedBillboards{true};
    TerrainVector<int> m_SortedTrees; // what that is filled with
    int m_ColorSpace;                 // of the billboards' colours
};
