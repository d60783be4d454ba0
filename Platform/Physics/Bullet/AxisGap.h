#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

class btConvexShape;

namespace PhysicsKit {

/// The closest points of a segment, such as a capsule's axis, and a shape's core.
struct AxisGap {
    btVector3 onAxis, onCore;
};

/// All in the shape's space. The core is a box, a triangle, or what is left of a sphere or capsule without its radius.
/// Returns false for other shapes, and if the segment meets the core.
bool FindAxisGap(const btVector3& from, const btVector3& to, const btConvexShape& shape, AxisGap& gap);

} // namespace PhysicsKit
