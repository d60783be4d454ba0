#pragma once
#include "Platform/Physics/Bullet/Shapes/RaySlabs.h"
#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <span>
#include <vector>

namespace PhysicsKit {

class BulletShape;

/// A bounding volume hierarchy of fat boxes: a shape that moves a little keeps its leaf. It is rebuilt top down
/// whenever enough has changed, so it stays shallow even if shapes are inserted in sorted order.
///
/// Leaves stay valid until they are removed. Visitors must not change the tree.
class ShapeTree {
public:
    btDbvtNode* Insert(BulletShape& shape, const btDbvtVolume& bounds);
    void Remove(btDbvtNode* leaf) { m_Tree.remove(leaf); }
    /// Fits a leaf to a shape that has moved. `motion` is the expected motion in the next step. Returns true if the
    /// leaf got another box.
    bool Update(btDbvtNode* leaf, const btDbvtVolume& bounds, const btVector3& motion);

    template <class Visit> void ForEachInBounds(const btDbvtVolume& bounds, Visit visit) const {
        if (m_Tree.m_root) VisitBounds(m_Tree.m_root, bounds, visit);
    }
    /// Visits nearer boxes first. The visitor may lower `maxDistance` to end the search sooner.
    template <class Visit> void ForEachAlongRay(const RaySlabs& ray, const float& maxDistance, Visit visit) const {
        if (m_Tree.m_root) VisitRay(m_Tree.m_root, ray, maxDistance, visit);
    }

private:
    static BulletShape& ShapeOf(const btDbvtNode* leaf) { return *static_cast<BulletShape*>(leaf->data); }
    void AddWear(int wear);
    void Rebuild();
    void CollectNodes(btDbvtNode* node);
    btDbvtNode* Build(std::span<btDbvtNode*> leaves);

    template <class Visit> static void VisitBounds(const btDbvtNode* node, const btDbvtVolume& bounds, Visit& visit) {
        for (; Intersect(node->volume, bounds); node = node->childs[1]) {
            if (node->isleaf()) return visit(ShapeOf(node));
            VisitBounds(node->childs[0], bounds, visit);
        }
    }

    template <class Visit>
    static void VisitRay(const btDbvtNode* node, const RaySlabs& ray, const float& maxDistance, Visit& visit) {
        if (node->isleaf()) return visit(ShapeOf(node));
        float enter[2] = {0, 0};
        bool isHit[2];
        for (int i = 0; i < 2; ++i) {
            float leave = maxDistance;
            isHit[i] = ray.Clip(node->childs[i]->volume.Mins(), node->childs[i]->volume.Maxs(), enter[i], leave);
        }
        int nearer = enter[1] < enter[0];
        for (int i : {nearer, 1 - nearer})
            if (isHit[i] && enter[i] <= maxDistance) VisitRay(node->childs[i], ray, maxDistance, visit);
    }

    btDbvt m_Tree;
    int m_Wear = 0;                                // weighted number of changes since the last rebuild
    std::vector<btDbvtNode*> m_Leaves, m_Branches; // scratch of a rebuild
};

} // namespace PhysicsKit
