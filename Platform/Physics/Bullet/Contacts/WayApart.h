#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

namespace PhysicsKit {

struct ShapePair;

/// Round shapes have appeared in one place, perhaps one after the other, if their centres are nearer than this part of
/// the sum of their radii. If it is too small, each new ball comes to stand on the one that lies there.
constexpr float kOnePlace = 0.1f;

/// Returns a level direction in which two balls or heroes in one place part, another one for each pair. If all went the
/// same way, two balls would stand as a pillar, and twenty shoot up like a fountain.
btVector3 GetWayApart(const ShapePair& pair);

} // namespace PhysicsKit
