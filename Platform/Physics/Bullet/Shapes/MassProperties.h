#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include <cstdint>
#include <span>

namespace PhysicsKit {

/// Volume, centre of mass and inertia tensor of a solid of density 1.
struct MassProperties {
    float volume = 0;
    btVector3 center = ZeroVector();
    btMatrix3x3 inertia{0, 0, 0, 0, 0, 0, 0, 0, 0}; // about the centre of mass

    /// A flat box gets a small thickness.
    static MassProperties OfBox(const btVector3& center, btVector3 halfExtents);
    static MassProperties OfCapsule(float radius, float height); // along y; a height of 0 makes a sphere
    /// An open mesh, or one that encloses nothing, is replaced by its bounding box.
    static MassProperties OfMesh(std::span<const Vec3> vertices, std::span<const uint16_t> indices);

    MassProperties Transformed(const btTransform& pose) const;
    void Add(const MassProperties& other);
};

} // namespace PhysicsKit
