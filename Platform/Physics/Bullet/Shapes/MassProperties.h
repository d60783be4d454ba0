#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include <cstdint>
#include <span>

namespace PhysicsKit {

constexpr float kMinInertia = 1e-18f; // kg m^2

/// The pose in which an inertia tensor is diagonal, whose origin is the centre of mass, and the tensor's diagonal.
struct PrincipalAxes {
    btTransform pose;
    btVector3 moments;
};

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
    PrincipalAxes FindPrincipalAxes(float mass) const; // of a solid that has this mass
};

} // namespace PhysicsKit
