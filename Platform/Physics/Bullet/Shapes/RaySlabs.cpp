#include "Platform/Physics/Bullet/Shapes/RaySlabs.h"

namespace PhysicsKit {

RaySlabs::RaySlabs(const btVector3& origin, const btVector3& direction, const btVector3& extents)
    : m_Low(origin - extents),
      m_High(origin + extents),
      m_InverseDirection(ZeroVector()) {
    // An infinite inverse would give NaN for a ray that starts on a slab's plane.
    constexpr float kParallel = 1e-20f;
    for (int axis = 0; axis < 3; ++axis)
        m_InverseDirection[axis] = 1 / (std::abs(direction[axis]) > kParallel ? direction[axis] : kParallel);
}

} // namespace PhysicsKit
