#pragma once
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Terrain/Trees/TreeBillboards.h"
#include <memory>

class TreePartitionNode;

/// Parameters and results of culling a partition. Distances are squared, and measured along the ground.
struct TreeCulling {
    Vector3f cameraPosition;
    Plane frustum[6];
    float sqrTreeDistance = 0, sqrMeshRange = 0;

    // Results, in the order of leaves from far to near.
    TerrainVector<int> meshTrees;                // in the mesh range, also outside the frustum, as they cast shadows
    TerrainVector<int> billboardTrees;           // other visible trees, of the leaves that reach into the mesh range
    TerrainVector<TreePartitionNode*> farLeaves; // visible leaves beyond the mesh range, drawn as a whole

    bool HasTrees() const { return !meshTrees.empty() || !billboardTrees.empty() || !farLeaves.empty(); }
};

/// A binary space partition of a forest by vertical planes. Only leaves hold trees.
class TreePartitionNode : public Labeled<MemLabel::Terrain> {
public:
    static constexpr size_t kLeafLimit = 500; // exceeded only by trees that stand on one spot

    static std::unique_ptr<TreePartitionNode> Build(const Forest& forest);
    /// Adds the forest's last tree. Returns false if its leaf is overfull: then build a new partition.
    bool Insert(const Forest& forest);
    /// Appends to the lists of `culling`, and sets the temporaryDistance of the trees in the first two.
    void Cull(const Forest& forest, TreeCulling& culling);

    // For leaves
    /// Built on first use, and sorted again only when the camera has moved to another side of the leaf.
    const TreeBillboards& EnsureLeafMesh(const Forest& forest, std::span<const Rectf> imposters,
                                         const Vector3f& cameraPosition);
    void ReleaseBillboards() { m_Billboards.Clear(); }
    int lastDrawn = 0; // the renderer's m_RenderCount when the leaf was last drawn as a whole

private:
    void Split(const Forest& forest);
    void Encapsulate(const AABB& box);
    bool IsOnPositiveSide(const Vector3f& point) const { return m_Plane.GetDistance(point) > 0; }
    void CullTrees(const Forest& forest, TreeCulling& culling) const;

    TerrainVector<int> m_Trees;
    MinMaxAABB m_Bounds;
    Plane m_Plane;
    std::unique_ptr<TreePartitionNode> m_Positive, m_Negative;
    TreeBillboards m_Billboards{false};
    Vector3f m_SortDirection; // zero means the order of m_Trees
};
