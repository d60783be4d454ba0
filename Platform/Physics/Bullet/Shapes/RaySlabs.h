#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

namespace PhysicsKit {

/// A ray, prepared for slab tests against many boxes.
class RaySlabs {
public:
    /// With `extents`, a box of that half size is cast instead of a point.
    RaySlabs(const btVector3& origin, const btVector3& direction, const btVector3& extents = ZeroVector());

    /// Narrows [enter, leave] to the distances at which the ray is in the box. Returns false if that leaves nothing.
    bool Clip(const btVector3& low, const btVector3& high, float& enter, float& leave) const {
        for (int axis = 0; axis < 3; ++axis) {
            float toLow = (low[axis] - m_High[axis]) * m_InverseDirection[axis];
            float toHigh = (high[axis] - m_Low[axis]) * m_InverseDirection[axis];
            enter = std::max(enter, std::min(toLow, toHigh));
            leave = std::min(leave, std::max(toLow, toHigh));
        }
        return enter <= leave;
    }

private:
    btVector3 m_Low, m_High;
    btVector3 m_InverseDirection;
};

} // namespace PhysicsKit
