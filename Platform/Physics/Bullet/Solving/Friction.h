#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

class btManifoldPoint;

namespace PhysicsKit {

class BulletScene;
struct ShapePair;

/// Friction and restitution at a contact point, combined from the materials of the two shapes.
struct Grip {
    btVector3 sideways[2]; // two perpendicular unit vectors in the plane of the contact
    float friction[2];     // coefficients along those two
    float restitution;
};

/// `velocity` is that of the first shape relative to the second one, at the point.
Grip FindGrip(const BulletScene& scene, const ShapePair& pair, const btManifoldPoint& point, const btVector3& velocity);

/// The friction impulse on the first shape in the last step, in world space. The contact point stores it.
btVector3 GetFrictionImpulse(const btManifoldPoint& point);
void KeepFrictionImpulse(btManifoldPoint& point, const btVector3& impulse);

} // namespace PhysicsKit
