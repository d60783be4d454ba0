#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include "Platform/Physics/Queries.h"

class btConvexShape;

namespace PhysicsKit {

class BulletShape;

/// Moves a convex shape from `start` along a unit direction, without turning it, until it touches the target
/// (conservative advancement). If it overlaps at the start, it hits only if it moves deeper.
bool SweepConvex(const btConvexShape& convex, const btTransform& start, const btVector3& direction, float maxDistance,
                 const BulletShape& target, Hit& hit);

} // namespace PhysicsKit
