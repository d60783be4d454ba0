#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

namespace PhysicsKit {

class NarrowPhase;
struct ShapePair;

/// Gives a pair that is apart the contacts that a step of this length will bring, so that it ends at the surface and
/// not inside.
void FindComingContacts(ShapePair& pair, NarrowPhase& narrowPhase, const btVector3& gravity, float seconds);

} // namespace PhysicsKit
