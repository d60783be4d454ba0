#pragma once
#include "Runtime/Solver2D/Base/Geometry.h"
#include "Runtime/Solver2D/BroadPhase/GrowableStack.h"

namespace Solver2D {

constexpr int nullNode = -1;

struct TreeNode {
    AABB aabb;                // a leaf's fat box, or the union of a branch's children
    void* userData = nullptr; // null in branches
    int parent = nullNode;    // in a free node, the next free one
    int children[2] = {nullNode, nullNode};
    int height = 0; // 0 for a leaf, -1 for a free node

    bool IsLeaf() const { return children[0] == nullNode; }
};

/// A bounding volume hierarchy over fat boxes, built by the surface area heuristic and kept balanced by rotations. A
/// proxy is the index of its leaf, and is used again once it is destroyed. Boxes must be finite. Callbacks must not
/// change the tree.
class DynamicTree {
public:
    int CreateProxy(const AABB& aabb, void* userData);
    void DestroyProxy(int proxy);
    /// Returns false if the fat box still contains aabb. Otherwise the new fat box is stretched along the displacement.
    bool MoveProxy(int proxy, const AABB& aabb, Vec2 displacement);

    void* GetUserData(int proxy) const { return m_Nodes[proxy].userData; }
    const AABB& GetFatAABB(int proxy) const { return m_Nodes[proxy].aabb; }
    int GetHeight() const { return m_Root == nullNode ? 0 : m_Nodes[m_Root].height; }

    /// bool visit(int proxy), for every fat box that overlaps aabb; false stops the query.
    void Query(auto visit, const AABB& aabb) const {
        Traverse([&](const AABB& box) { return box.Overlaps(aabb); }, visit);
    }

    /// float visit(const RayCastInput& ray, int proxy), for every fat box that the ray may hit. An answer of 0 ends the
    /// cast, a positive one clips the ray to that fraction, a negative one leaves it as it is.
    void RayCast(auto visit, RayCastInput ray) const {
        const Vec2 across = LeftPerpendicular(Normalized(ray.p2 - ray.p1));
        auto getBounds = [&] { return AABB::Spanning(ray.p1, ray.p1 + ray.maxFraction * (ray.p2 - ray.p1)); };
        AABB bounds = getBounds();
        auto mayHit = [&](const AABB& box) { // the ray's normal is the third separating axis
            if (!box.Overlaps(bounds)) return false;
            const float distance = std::abs(Dot(across, ray.p1 - Midpoint(box.lowerBound, box.upperBound)));
            return distance <= Dot(Abs(across), 0.5f * (box.upperBound - box.lowerBound));
        };
        Traverse(mayHit, [&](int proxy) {
            const float fraction = visit(ray, proxy);
            if (fraction > 0) {
                ray.maxFraction = fraction;
                bounds = getBounds();
            }
            return fraction != 0;
        });
    }

private:
    void Traverse(auto enters, auto visit) const {
        if (m_Root == nullNode) return;
        for (GrowableStack open(m_Root); !open.IsEmpty();) {
            const int index = open.Pop();
            const TreeNode& node = m_Nodes[index];
            if (!enters(node.aabb)) continue;
            if (node.IsLeaf()) {
                if (!visit(index)) return;
            } else {
                open.Push(node.children[0]);
                open.Push(node.children[1]);
            }
        }
    }

    int AllocateNode();
    void FreeNode(int index);
    void InsertLeaf(int leaf);
    void RemoveLeaf(int leaf);
    int FindSibling(const AABB& box) const;
    void TakePlaceOf(int oldNode, int newNode);
    void SetChildren(int branch, int first, int second);
    void RefitUpFrom(int branch);
    int Balance(int branch);

    HeapArray<TreeNode> m_Nodes;
    int m_Root = nullNode, m_FreeList = nullNode;
};

} // namespace Solver2D
