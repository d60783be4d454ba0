#pragma once
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <array>

namespace PhysicsKit {

/// One side of a box, in the box's own space.
struct BoxSide {
    btVector3 normal;
    std::array<btVector3, 4> corners; // counterclockwise, seen from outside

    /// Finds the side that looks most in this direction.
    BoxSide(const btBoxShape& box, const btVector3& direction);
};

} // namespace PhysicsKit
