#pragma once
#include "Runtime/Camera/Scene/MeshIntermediateRenderer.h"
#include "Runtime/Camera/Scene/SceneNode.h"
#include "Runtime/Core/Containers/DynamicArray.h"
#include "Runtime/Terrain/Trees/Forest.h"
#include <memory>

/// One sub-mesh of one tree. Unlike other intermediate renderers it is kept from frame to frame, and no camera owns it.
class TreeMeshIntermediateRenderer final : public MeshIntermediateRenderer {};

/// The renderers of the trees that are near enough to be drawn as meshes. Their addresses don't change, so a camera may
/// cull and draw them like the scene's own.
class MeshTrees {
public:
    /// Parameters that all trees of a frame share. Beyond billboardDistance, a tree flattens into its billboard over
    /// the length crossFadeLength.
    struct Frame {
        float billboardDistance, crossFadeLength; // in world units
        Vector3f cameraForward;
        float billboardOffset; // see TreeImposterRenderer::AngleFactors
        float time;
        int layer, lightmapIndex;
    };

    int GetTreeCount() const { return int(m_Trees.size()); }
    void CreateTreeRenderers(const Forest& forest); // for the forest's tree with the index GetTreeCount()
    void DeleteTreeRenderers();

    /// Sets the shader properties for a tree's bend, squash and tint. Culling must have set its temporaryDistance.
    void SetupTreeRenderer(const Forest& forest, int tree, const Frame& frame);
    void Collect(int tree, DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds);

private:
    static constexpr size_t kBlockBytes = 8192, kPerBlock = kBlockBytes / sizeof(TreeMeshIntermediateRenderer);
    struct Block : Labeled<MemLabel::Terrain> {
        TreeMeshIntermediateRenderer renderers[kPerBlock];
    };
    struct Entry {
        size_t first, count; // range of the tree's renderers
    };

    TreeMeshIntermediateRenderer& GetRenderer(size_t index) {
        return m_Blocks[index / kPerBlock]->renderers[index % kPerBlock];
    }

    TerrainVector<std::unique_ptr<Block>> m_Blocks;
    TerrainVector<Entry> m_Trees;
};
