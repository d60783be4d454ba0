#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

class btConvexShape;

namespace PhysicsKit {

/// The shortest way from one shape to another.
struct Gap {
    btVector3 point;  // where it starts
    btVector3 normal; // its direction
    float length;     // negative for shapes that overlap: the other one has to move so far along the normal to get out
};

/// Finds the gap from a shape's core to a segment, such as a capsule's axis, in the shape's space. The core is a box, a
/// triangle, or what is left of a sphere or capsule without its radius. Returns false for other shapes.
bool FindAxisGap(const btVector3& from, const btVector3& to, const btConvexShape& shape, Gap& gap);

} // namespace PhysicsKit
