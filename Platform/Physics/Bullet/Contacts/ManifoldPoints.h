#pragma once
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <vector>

namespace PhysicsKit {

/// Makes a contact point, given where it lies on the second shape. All but the poses is in the world's space.
btManifoldPoint MakePoint(const btTransform& poseOfA, const btTransform& poseOfB, const btVector3& normal,
                          const btVector3& onB, float distance);

/// Replaces the points of a manifold by four of these, or by all if there are fewer. They are those that lie farthest
/// in directions that are fixed on the first shape, whose axes are given. So they stay the same ones from step to step,
/// and what lies on them comes to rest. A point keeps the impulses of the one that was there. `points` is scratch
/// memory afterwards.
void ReplacePoints(btPersistentManifold& manifold, std::vector<btManifoldPoint>& points, const btMatrix3x3& axes);

/// Adds one point to those of the last steps, as Bullet does.
void AddPoint(btPersistentManifold& manifold, const btManifoldPoint& point);

} // namespace PhysicsKit
