#include "Platform/Physics/Bullet/Shapes/ShapeTree.h"
#include <algorithm>

namespace PhysicsKit {

/// Margin of a leaf's box on every side, in metres. If it is too large, there are many pairs that don't touch; if too
/// small, leaves have to be updated in almost every step.
static constexpr float kFatMargin = 0.05f;
static constexpr float kStepsAhead = 2;   // a leaf's box also contains the expected motion of this many steps
static constexpr float kMaxLooseness = 4; // a box that is too large by this many margins is made to fit again

// The tree is rebuilt when it has doubled since the last time, or when each leaf has moved eight times on average.
static constexpr int kWearPerLeaf = 8;
static constexpr int kInsertionWear = 16;
static constexpr int kMoveWear = 1;
static constexpr int kMinLeavesToRebuild = 32;

btDbvtNode* ShapeTree::Insert(BulletShape& shape, const btDbvtVolume& bounds) {
    btDbvtVolume fat = bounds;
    fat.Expand(UniformVector(kFatMargin));
    btDbvtNode* leaf = m_Tree.insert(fat, &shape);
    AddWear(kInsertionWear);
    return leaf;
}

bool ShapeTree::Update(btDbvtNode* leaf, const btDbvtVolume& bounds, const btVector3& motion) {
    btDbvtVolume fat = bounds;
    fat.Expand(UniformVector(kFatMargin));
    btDbvtVolume next = bounds;
    next.SignedExpand(motion);
    if (leaf->volume.Contain(next)) {
        btDbvtVolume loosest = fat;
        loosest.Expand(UniformVector(kFatMargin * kMaxLooseness) + motion.absolute() * (2 * kStepsAhead));
        if (loosest.Contain(leaf->volume)) return false;
    }
    fat.SignedExpand(motion * kStepsAhead);
    m_Tree.update(leaf, fat);
    AddWear(kMoveWear);
    return true;
}

void ShapeTree::AddWear(int wear) {
    m_Wear += wear;
    if (m_Wear < std::max(m_Tree.m_leaves, kMinLeavesToRebuild) * kWearPerLeaf) return;
    m_Wear = 0;
    Rebuild();
}

void ShapeTree::CollectNodes(btDbvtNode* node) {
    for (; node->isinternal(); node = node->childs[1]) {
        m_Branches.push_back(node);
        CollectNodes(node->childs[0]);
    }
    m_Leaves.push_back(node);
}

// Splits the leaves at their median, along the axis on which their centres are spread widest.
btDbvtNode* ShapeTree::Build(std::span<btDbvtNode*> leaves) {
    if (leaves.size() == 1) return leaves[0];
    btVector3 low = leaves[0]->volume.Center();
    btVector3 high = low;
    for (const btDbvtNode* leaf : leaves) {
        low.setMin(leaf->volume.Center());
        high.setMax(leaf->volume.Center());
    }
    int axis = (high - low).maxAxis();
    size_t half = leaves.size() / 2;
    std::ranges::nth_element(leaves, leaves.begin() + half, {}, [axis](const btDbvtNode* leaf) {
        return leaf->volume.Mins()[axis] + leaf->volume.Maxs()[axis];
    });

    btDbvtNode* branch = m_Branches.back();
    m_Branches.pop_back();
    branch->childs[0] = Build(leaves.first(half));
    branch->childs[1] = Build(leaves.subspan(half));
    for (btDbvtNode* child : branch->childs) child->parent = branch;
    Merge(branch->childs[0]->volume, branch->childs[1]->volume, branch->volume);
    return branch;
}

// Reuses the branches, all of which Bullet's own rebuild would free and allocate again.
void ShapeTree::Rebuild() {
    m_Leaves.clear();
    CollectNodes(m_Tree.m_root);
    m_Tree.m_root = Build(m_Leaves);
    m_Tree.m_root->parent = nullptr;
}

} // namespace PhysicsKit
