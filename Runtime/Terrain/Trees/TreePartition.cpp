#include "Runtime/Terrain/Trees/TreePartition.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include <cassert>
#include <numeric>

static float SqrGroundLength(const Vector3f& offset) { return offset.x * offset.x + offset.z * offset.z; }

std::unique_ptr<TreePartitionNode> TreePartitionNode::Build(const Forest& forest) {
    auto root = std::make_unique<TreePartitionNode>();
    root->m_Trees.resize(size_t(forest.GetTreeCount()));
    std::iota(root->m_Trees.begin(), root->m_Trees.end(), 0);
    root->Split(forest);
    return root;
}

void TreePartitionNode::Encapsulate(const AABB& box) {
    m_Bounds.Encapsulate(box.GetMin());
    m_Bounds.Encapsulate(box.GetMax());
}

void TreePartitionNode::Split(const Forest& forest) {
    MinMaxAABB roots;
    for (int tree : m_Trees) {
        roots.Encapsulate(forest.GetRoot(tree));
        Encapsulate(forest.GetBox(tree));
    }
    if (!m_Trees.empty()) m_Bounds.Encapsulate(forest.GetRoot(m_Trees.front()));

    constexpr float kOneSpot = 1e-6f;
    const auto [center, extent] = AABB(roots);
    if (m_Trees.size() <= kLeafLimit || (extent.x < kOneSpot && extent.z < kOneSpot)) return;
    m_Plane.normal = extent.x > extent.z ? Vector3f{1, 0, 0} : Vector3f{0, 0, 1};
    m_Plane.distance = -Dot(m_Plane.normal, center);

    auto positive = std::make_unique<TreePartitionNode>(), negative = std::make_unique<TreePartitionNode>();
    for (int tree : m_Trees) (IsOnPositiveSide(forest.GetRoot(tree)) ? positive : negative)->m_Trees.push_back(tree);
    if (positive->m_Trees.empty() || negative->m_Trees.empty()) return;
    m_Trees = TerrainVector<int>();
    m_Positive = std::move(positive);
    m_Negative = std::move(negative);
    m_Positive->Split(forest);
    m_Negative->Split(forest);
}

bool TreePartitionNode::Insert(const Forest& forest) {
    const int tree = forest.GetTreeCount() - 1;
    Encapsulate(forest.GetBox(tree));
    if (m_Positive) return (IsOnPositiveSide(forest.GetRoot(tree)) ? m_Positive : m_Negative)->Insert(forest);
    ReleaseBillboards();
    if (m_Trees.size() >= 2 * kLeafLimit) return false;
    m_Trees.push_back(tree);
    return true;
}

void TreePartitionNode::Cull(const Forest& forest, TreeCulling& culling) {
    const Vector3f& camera = culling.cameraPosition;
    const float sqrDistance = SqrGroundLength(camera - Max(m_Bounds.min, Min(m_Bounds.max, camera)));
    if (sqrDistance > culling.sqrTreeDistance) return;
    if (m_Positive) {
        const bool isPositiveNear = IsOnPositiveSide(camera);
        (isPositiveNear ? m_Negative : m_Positive)->Cull(forest, culling);
        (isPositiveNear ? m_Positive : m_Negative)->Cull(forest, culling);
    } else if (sqrDistance <= culling.sqrMeshRange)
        CullTrees(forest, culling);
    else if (IntersectAABBFrustum(AABB(m_Bounds), culling.frustum))
        culling.farLeaves.push_back(this);
}

void TreePartitionNode::CullTrees(const Forest& forest, TreeCulling& culling) const {
    for (int tree : m_Trees) {
        const float sqrDistance = SqrGroundLength(forest.GetRoot(tree) - culling.cameraPosition);
        forest.GetTree(tree).temporaryDistance = sqrDistance;
        if (!(sqrDistance < culling.sqrTreeDistance)) continue;
        if (sqrDistance < culling.sqrMeshRange)
            culling.meshTrees.push_back(tree);
        else if (IntersectAABBFrustum(forest.GetBox(tree), culling.frustum))
            culling.billboardTrees.push_back(tree);
    }
}

const TreeBillboards& TreePartitionNode::EnsureLeafMesh(const Forest& forest, std::span<const Rectf> imposters,
                                                        const Vector3f& cameraPosition) {
    assert(!m_Positive && "only leaves hold trees");
    if (m_Billboards.GetMeshes().empty()) {
        m_Billboards.FillBillboardMesh(forest, m_Trees, imposters);
        m_SortDirection = {};
    }
    // The leaf's sides divide the ground into nine sectors, each with its own sort direction.
    const auto side = [&](int axis) {
        return float(cameraPosition[axis] > m_Bounds.max[axis]) - float(cameraPosition[axis] <= m_Bounds.min[axis]);
    };
    const Vector3f direction = {side(0), 0, side(2)};
    if (std::exchange(m_SortDirection, direction) != direction) m_Billboards.Sort(forest, m_Trees, direction);
    return m_Billboards;
}
