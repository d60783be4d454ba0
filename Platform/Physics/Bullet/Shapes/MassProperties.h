#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include <cstdint>
#include <span>

namespace PhysicsKit {

/// Of a solid of density 1.
struct MassProperties {
    float volume = 0;
    btVector3 center = ZeroVector();
    btMatrix3x3 inertia{0, 0, 0, 0, 0, 0, 0, 0, 0}; // about the centre

    /// A flat box counts as a thin one.
    static MassProperties OfBox(const btVector3& center, btVector3 halfExtents);
    static MassProperties OfCapsule(float radius, float height); // along y; a sphere with height 0
    /// A mesh that encloses nothing, such as an open one, counts as its bounds.
    static MassProperties OfMesh(std::span<const Vec3> vertices, std::span<const uint16_t> indices);

    MassProperties Transformed(const btTransform& pose) const;
    void Add(const MassProperties& other);
};

} // namespace PhysicsKit
