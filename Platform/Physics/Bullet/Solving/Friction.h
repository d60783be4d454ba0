#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

class btManifoldPoint;

namespace PhysicsKit {

class BulletScene;
struct ShapePair;

/// What the materials of two shapes make of a point where they touch.
struct Grip {
    btVector3 sideways[2]; // directions in the plane of the contact
    float friction[2];     // coefficients along them
    float restitution;
};

/// The velocity is the first shape's, against the second one.
Grip FindGrip(const BulletScene& scene, const ShapePair& pair, const btManifoldPoint& point, const btVector3& velocity);

/// What friction did to the first shape in the last step.
btVector3 GetFrictionImpulse(const btManifoldPoint& point);
void KeepFrictionImpulse(btManifoldPoint& point, const btVector3& impulse);

} // namespace PhysicsKit
