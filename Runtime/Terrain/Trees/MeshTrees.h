#pragma once
#include "Runtime/Camera/Scene/MeshIntermediateRenderer.h"
#include "Runtime/Camera/Scene/SceneNode.h"
#include "Runtime/Core/Containers/DynamicArray.h"
#include "Runtime/Terrain/Trees/Forest.h"
#include <memory>

/// One sub-mesh of one tree. Unlike other intermediate renderers it is kept from frame to frame, and no camera owns it.
class TreeMeshIntermediateRenderer final : public MeshIntermediateRenderer {};

/// The renderers of a forest's trees, for when they are near. They stay in place until deleted, so a camera may cull
/// and draw them like the scene's own.
class MeshTrees {
public:
    /// What holds for all trees in a frame.
    struct Frame {
        float billboardDistance, crossFadeLength; // beyond the first, a tree flattens over the second
        Vector3f cameraForward;
        float billboardOffset; // see TreeImposterRenderer::AngleFactors
        float time;
        int layer, lightmapIndex;
    };

    int GetTreeCount() const { return int(m_Trees.size()); }
    void CreateTreeRenderers(const Forest& forest); // for the first tree that it lacks
    void DeleteTreeRenderers();

    /// Gives the tree's shaders its bend, squash and tint, by the temporary distance that culling wrote.
    void SetupTreeRenderer(const Forest& forest, int tree, const Frame& frame);
    void Collect(int tree, DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds);

private:
    static constexpr size_t kBlockBytes = 8192, kPerBlock = kBlockBytes / sizeof(TreeMeshIntermediateRenderer);
    struct Block : Labeled<MemLabel::Terrain> {
        TreeMeshIntermediateRenderer renderers[kPerBlock];
    };
    struct Entry {
        size_t first, count; // of its renderers
    };

    TreeMeshIntermediateRenderer& GetRenderer(size_t index) {
        return m_Blocks[index / kPerBlock]->renderers[index % kPerBlock];
    }

    TerrainVector<std::unique_ptr<Block>> m_Blocks;
    TerrainVector<Entry> m_Trees;
};
