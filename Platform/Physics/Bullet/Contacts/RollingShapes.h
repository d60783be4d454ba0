#pragma once

namespace PhysicsKit {

struct ShapePair;

/// Contact points keep to their places on both surfaces. A ball or capsule that rolls would lift them behind itself,
/// where they bear a part of it and push it on, or lose the load with them: a car that stands on balls would shake.
/// Turned back below it, they are renewed, or dropped when it has left them.
void TurnPointsBack(ShapePair& pair);

/// Drops the contact points of a ball or a capsule with edges that it passes in the next two steps. Bullet finds them
/// early, and the solver takes each for a plane: what rolls into a groove as wide as itself would stop at its ends.
void DropPassedEdges(ShapePair& pair, float seconds);

} // namespace PhysicsKit
