#pragma once
#include "Platform/Physics/Bullet/Shapes/RaySlabs.h"
#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <limits>
#include <span>
#include <utility>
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
    static constexpr float kMiss = std::numeric_limits<float>::infinity();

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

    /// The distance at which the ray enters the node's box, or kMiss.
    static float FindEntry(const btDbvtNode* node, const RaySlabs& ray, float maxDistance) {
        float enter = 0, leave = maxDistance;
        return ray.Clip(node->volume.Mins(), node->volume.Maxs(), enter, leave) ? enter : kMiss;
    }

    template <class Visit>
    static void VisitRay(const btDbvtNode* node, const RaySlabs& ray, const float& maxDistance, Visit& visit) {
        while (node->isinternal()) {
            const btDbvtNode *nearer = node->childs[0], *farther = node->childs[1];
            float enterNearer = FindEntry(nearer, ray, maxDistance);
            float enterFarther = FindEntry(farther, ray, maxDistance);
            if (enterFarther < enterNearer) {
                std::swap(nearer, farther);
                std::swap(enterNearer, enterFarther);
            }
            if (enterNearer == kMiss) return;
            node = nearer;
            if (enterFarther == kMiss) continue;
            VisitRay(nearer, ray, maxDistance, visit);
            if (enterFarther > maxDistance) return;
            node = farther;
        }
        visit(ShapeOf(node));
    }

    btDbvt m_Tree;
    int m_Wear = 0;                                // weighted number of changes since the last rebuild
    std::vector<btDbvtNode*> m_Leaves, m_Branches; // scratch of a rebuild
};

} // namespace PhysicsKit
