#pragma once
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <vector>

namespace PhysicsKit {

class BulletShape;
struct ShapePair;

/// Finds where corners are about to strike. Bullet finds the contacts of what moves straight in time, but not those of
/// an end that swings: a plank that lands aslant would strike through the floor with its other end, a spinning pole
/// through a wall, and a drawbridge through the bank.
class LandingEnds {
public:
    /// Adds these contacts to the pairs of a shape that forces move. All pairs must have the others already.
    void Find(const BulletShape& shape, const btVector3& gravity, float seconds);

private:
    /// `swinging` is the shape that moves: the one whose corners strike, or the one that they strike. `up` is the
    /// normal of what bears it, towards the corners, or zero if it touches nothing.
    void AddPoints(ShapePair& pair, const BulletShape& striking, const BulletShape& swinging, const btVector3& up,
                   float seconds);

    std::vector<btVector3> m_Corners;
    std::vector<btManifoldPoint> m_Points;
};

} // namespace PhysicsKit
