#pragma once

namespace PhysicsKit {

struct ShapePair;

/// Contact points keep to their places on both surfaces. A capsule that rolls would lift them behind itself, where they
/// bear a part of it and push it on. Turned back below its axis, they go with it on a box. Elsewhere they are renewed,
/// or dropped when it has left them.
void TurnCapsulePointsBack(ShapePair& pair);

} // namespace PhysicsKit
