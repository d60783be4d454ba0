#pragma once
#include "Platform/Physics/Bullet/AxisGap.h"
#include "Platform/Physics/Bullet/BulletMath.h"
#include "Platform/Physics/Queries.h"

class btConvexShape;

namespace PhysicsKit {

class BulletShape;

/// Moves a convex shape from `start` along a unit direction, without turning it, until it touches the target
/// (conservative advancement). If it overlaps at the start, it hits only if it moves deeper.
bool SweepConvex(const btConvexShape& convex, const btTransform& start, const btVector3& direction, float maxDistance,
                 const BulletShape& target, Hit& hit);

/// Whether two shapes, the first of which is convex, overlap or are at most so far apart. Fills the gap from the second
/// to the first.
bool AreNear(const BulletShape& a, const BulletShape& b, float reach, Gap& nearest);

} // namespace PhysicsKit
