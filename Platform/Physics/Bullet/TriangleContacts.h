#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include <BulletCollision/CollisionDispatch/btManifoldResult.h>

namespace PhysicsKit {

/// Receives contact points from the narrow phase, and corrects those between a convex shape and a triangle. Bullet
/// tests each triangle alone, and finds one point on it in each step. As they are, shapes would stumble over the inner
/// edges of a flat mesh, and a box that lands hard would turn about that point and through the surface.
class TriangleContacts final : public btManifoldResult {
public:
    TriangleContacts(const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b, bool isSmoothSphere)
        : btManifoldResult(&a, &b),
          m_IsSmoothSphere(isSmoothSphere) {}

    void addContactPoint(const btVector3& normal, const btVector3& point, btScalar distance) override;

private:
    float GetDepthThroughPlane(const btVector3& face, const btVector3& point) const;
    void AddSunkenCorners(const btVector3 triangle[3], const btVector3& face);

    bool m_IsSmoothSphere;
};

} // namespace PhysicsKit
