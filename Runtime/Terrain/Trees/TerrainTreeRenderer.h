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
/// From Render until the camera has drawn, it must live, and its trees must not be reloaded.
class TerrainTreeRenderer {
public:
    struct Distances {
        float billboard, crossFadeLength, tree;
    };
    struct ImposterLight {
        Vector4f directions[4], colors[4]; // directions point to the lights; unused ones are black
        ColorRGBAf ambient;
        bool operator==(const ImposterLight&) const = default;
    };

    TerrainTreeRenderer(TreeDatabase& database, const Vector3f& position, int lightmapIndex);

    /// Submits the billboards, and poses the mesh trees. The lights are the directional ones.
    void Render(Camera& camera, std::span<Light* const> lights, int layer, Distances distances);
    /// Appends the mesh trees that the last Render has posed.
    void CollectMeshTreeRenderers(DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds);

    void ReloadTrees();
    void InjectTree(); // call it after one tree was appended to the database
    void SetLightmapIndex(int index) { m_LightmapIndex = index; }

private:
    void Cull(const Camera& camera, const Distances& distances);
    void SetBillboardProperties(const Camera& camera);
    void DrawBillboards(Camera& camera, int layer);
    void DrawBillboardMesh(const TreeBillboards& billboards, Camera& camera, int layer);
    void ReleaseBillboardMeshes();

    const Forest m_Forest;
    int m_LightmapIndex;
    std::optional<TreeImposterRenderer> m_Imposters; // empty if no prototype has a material
    std::unique_ptr<TreePartitionNode> m_Partition;  // null without trees
    MeshTrees m_MeshTrees;
    TreeCulling m_Culling;
    ImposterLight m_ImposterLight; // the last that Render has published
    int m_RenderCount = 0;

    OwnedObject<Material> m_BillboardMaterial;
    PropertyBlock m_BillboardProperties;
    TerrainVector<TreePartitionNode*> m_LeavesWithMeshes;
    TreeBillboards m_SortedBillboards{true};
    TerrainVector<int> m_SortedTrees; // the trees in m_SortedBillboards
    int m_ColorSpace;                 // colour space of the billboards' vertex colours
};
