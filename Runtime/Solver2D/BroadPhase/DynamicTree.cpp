#include "Runtime/Solver2D/BroadPhase/DynamicTree.h"

namespace Solver2D {

int DynamicTree::CreateProxy(const AABB& aabb, void* userData) {
    assert(aabb.IsFinite());
    const int leaf = AllocateNode();
    m_Nodes[leaf].aabb = aabb.Widened(aabbExtension);
    m_Nodes[leaf].userData = userData;
    InsertLeaf(leaf);
    return leaf;
}

void DynamicTree::DestroyProxy(int proxy) {
    assert(m_Nodes[proxy].height == 0);
    RemoveLeaf(proxy);
    FreeNode(proxy);
}

bool DynamicTree::MoveProxy(int proxy, const AABB& aabb, Vec2 displacement) {
    assert(m_Nodes[proxy].height == 0 && aabb.IsFinite());
    if (m_Nodes[proxy].aabb.Contains(aabb)) return false;
    RemoveLeaf(proxy);
    const AABB fat = aabb.Widened(aabbExtension);
    const Vec2 ahead = aabbMultiplier * displacement;
    m_Nodes[proxy].aabb = {fat.lowerBound + Min(ahead, Vec2()), fat.upperBound + Max(ahead, Vec2())};
    InsertLeaf(proxy);
    return true;
}

int DynamicTree::AllocateNode() {
    if (m_FreeList == nullNode) {
        m_Nodes.emplace_back();
        return int(m_Nodes.size()) - 1;
    }
    const int index = m_FreeList;
    m_FreeList = m_Nodes[index].parent;
    m_Nodes[index] = {};
    return index;
}

void DynamicTree::FreeNode(int index) {
    m_Nodes[index].parent = m_FreeList;
    m_Nodes[index].height = -1;
    m_FreeList = index;
}

/// The surface area heuristic: descends while that costs less than a new parent at the present node. In the plane, the
/// area is a perimeter.
int DynamicTree::FindSibling(const AABB& box) const {
    int index = m_Root;
    while (!m_Nodes[index].IsLeaf()) {
        const TreeNode& node = m_Nodes[index];
        const float combined = node.aabb.Union(box).GetPerimeter();
        const float costHere = 2 * combined;
        const float inheritedCost = 2 * (combined - node.aabb.GetPerimeter());
        auto getCostBelow = [&](const TreeNode& child) {
            const float paidAlready = child.IsLeaf() ? 0 : child.aabb.GetPerimeter();
            return box.Union(child.aabb).GetPerimeter() - paidAlready + inheritedCost;
        };
        const float firstCost = getCostBelow(m_Nodes[node.children[0]]);
        const float secondCost = getCostBelow(m_Nodes[node.children[1]]);
        if (costHere < firstCost && costHere < secondCost) break;
        index = node.children[firstCost < secondCost ? 0 : 1];
    }
    return index;
}

void DynamicTree::InsertLeaf(int leaf) {
    if (m_Root == nullNode) {
        m_Root = leaf;
        m_Nodes[leaf].parent = nullNode;
        return;
    }
    const int sibling = FindSibling(m_Nodes[leaf].aabb);
    const int branch = AllocateNode();
    TakePlaceOf(sibling, branch);
    SetChildren(branch, sibling, leaf);
    RefitUpFrom(branch);
}

void DynamicTree::RemoveLeaf(int leaf) {
    if (leaf == m_Root) {
        m_Root = nullNode;
        return;
    }
    const int branch = m_Nodes[leaf].parent;
    const int sibling = m_Nodes[branch].children[m_Nodes[branch].children[0] == leaf ? 1 : 0];
    TakePlaceOf(branch, sibling);
    FreeNode(branch);
    RefitUpFrom(m_Nodes[sibling].parent);
}

void DynamicTree::TakePlaceOf(int oldNode, int newNode) {
    const int parent = m_Nodes[oldNode].parent;
    m_Nodes[newNode].parent = parent;
    if (parent == nullNode)
        m_Root = newNode;
    else
        m_Nodes[parent].children[m_Nodes[parent].children[0] == oldNode ? 0 : 1] = newNode;
}

void DynamicTree::SetChildren(int branch, int first, int second) {
    TreeNode& node = m_Nodes[branch];
    node.children[0] = first;
    node.children[1] = second;
    node.aabb = m_Nodes[first].aabb.Union(m_Nodes[second].aabb);
    node.height = 1 + std::max(m_Nodes[first].height, m_Nodes[second].height);
    m_Nodes[first].parent = m_Nodes[second].parent = branch;
}

void DynamicTree::RefitUpFrom(int branch) {
    for (; branch != nullNode; branch = m_Nodes[branch].parent) {
        branch = Balance(branch);
        SetChildren(branch, m_Nodes[branch].children[0], m_Nodes[branch].children[1]);
    }
}

/// Where one child is two levels higher than the other, it rotates up: it keeps its own higher child and hands the
/// lower one down. Returns the node that is then in this place.
int DynamicTree::Balance(int branch) {
    if (m_Nodes[branch].height < 2) return branch;
    const auto [left, right] = m_Nodes[branch].children;
    const int tilt = m_Nodes[right].height - m_Nodes[left].height;
    if (std::abs(tilt) <= 1) return branch;

    const int rising = tilt > 0 ? right : left;
    auto [handedDown, kept] = m_Nodes[rising].children;
    if (m_Nodes[handedDown].height > m_Nodes[kept].height) std::swap(handedDown, kept);
    TakePlaceOf(branch, rising);
    SetChildren(branch, tilt > 0 ? left : handedDown, tilt > 0 ? handedDown : right);
    SetChildren(rising, branch, kept);
    return rising;
}

} // namespace Solver2D
