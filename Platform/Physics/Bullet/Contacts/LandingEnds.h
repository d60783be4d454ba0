#pragma once
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <vector>

namespace PhysicsKit {

class BulletShape;
struct ShapePair;

/// Finds where the corners of a shape are about to come down on others, once one end has touched something.
/// Bullet finds those contacts too late: a plank, a pane or a coin that lands aslant would strike through the floor
/// with its other end.
class LandingEnds {
public:
    /// Adds these contacts to the pairs of a shape that forces move. All pairs must have the others already.
    void Find(const BulletShape& falling, const btVector3& gravity, float seconds);

private:
    void AddPoints(ShapePair& pair, const BulletShape& falling, const btVector3& up, float seconds);

    Face m_Side; // of the shape that falls, on which it comes to lie
    std::vector<btManifoldPoint> m_Points;
};

} // namespace PhysicsKit
