#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

namespace PhysicsKit {

struct ShapePair;

/// Returns a level direction in which two balls or heroes in one place part, another one for each pair. If all went the
/// same way, two balls would stand as a pillar, and twenty shoot up like a fountain.
btVector3 GetWayApart(const ShapePair& pair);

} // namespace PhysicsKit
