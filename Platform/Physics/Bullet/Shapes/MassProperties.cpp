#include "Platform/Physics/Bullet/Shapes/MassProperties.h"

namespace PhysicsKit {

static constexpr float kMinHalfExtent = 1e-4f;
static constexpr float kMinFilledPart = 1e-3f; // meshes that fill a smaller part of their bounds count as open
/// The smallest principal moment, as a part of the largest. If it is too small, needles spin up without bound.
static constexpr float kMinInertiaRatio = 1e-4f;

static btMatrix3x3 Diagonal(float x, float y, float z) { return {x, 0, 0, 0, y, 0, 0, 0, z}; }

/// Inertia of a unit mass at this offset, by the parallel axis theorem.
static btMatrix3x3 PointInertia(const btVector3& p) {
    float squared = p.length2();
    return Diagonal(squared, squared, squared) - btMatrix3x3(p * p.x(), p * p.y(), p * p.z());
}

MassProperties MassProperties::OfBox(const btVector3& center, btVector3 halfExtents) {
    halfExtents.setMax(UniformVector(kMinHalfExtent));
    float volume = 8 * halfExtents.x() * halfExtents.y() * halfExtents.z();
    btVector3 moment = halfExtents * halfExtents * (volume / 3);
    return {volume, center, Diagonal(moment.y() + moment.z(), moment.x() + moment.z(), moment.x() + moment.y())};
}

MassProperties MassProperties::OfCapsule(float radius, float height) {
    radius = std::max(radius, kMinHalfExtent);
    float squared = radius * radius;
    float cylinder = SIMD_PI * squared * height;
    float caps = SIMD_PI * squared * radius * 4 / 3;
    float along = cylinder * squared / 2 + caps * squared * 2 / 5;
    float across = cylinder * (squared / 4 + height * height / 12) +
                   caps * (squared * 2 / 5 + height * height / 4 + height * radius * 3 / 8);
    return {cylinder + caps, ZeroVector(), Diagonal(across, along, across)};
}

// Sums signed tetrahedra between each triangle and the middle of the bounds.
MassProperties MassProperties::OfMesh(std::span<const Vec3> vertices, std::span<const uint16_t> indices) {
    btVector3 low = ToBullet(vertices[0]);
    btVector3 high = low;
    for (const Vec3& vertex : vertices) {
        low.setMin(ToBullet(vertex));
        high.setMax(ToBullet(vertex));
    }
    MassProperties bounds = OfBox((low + high) / 2, (high - low) / 2);

    MassProperties mesh;
    btVector3 openArea = ZeroVector(); // sum of the area vectors, which is zero for a closed mesh
    float area = 0;
    for (size_t i = 0; i < indices.size(); i += 3) {
        btVector3 a = ToBullet(vertices[indices[i]]) - bounds.center;
        btVector3 b = ToBullet(vertices[indices[i + 1]]) - bounds.center;
        btVector3 c = ToBullet(vertices[indices[i + 2]]) - bounds.center;
        float volume = a.triple(b, c) / 6;
        mesh.volume += volume;
        mesh.center += (a + b + c) * (volume / 4);
        mesh.inertia += (PointInertia(a) + PointInertia(b) + PointInertia(c) + PointInertia(a + b + c)) * (volume / 20);
        btVector3 face = (b - a).cross(c - a);
        openArea += face;
        area += face.length();
    }
    bool isClosed = openArea.length() <= area * kMinFilledPart;
    if (!isClosed || !(mesh.volume > bounds.volume * kMinFilledPart)) return bounds;

    mesh.center /= mesh.volume;
    mesh.inertia -= PointInertia(mesh.center) * mesh.volume;
    mesh.center += bounds.center;
    return mesh;
}

MassProperties MassProperties::Transformed(const btTransform& pose) const {
    return {volume, pose * center, (pose.getBasis() * inertia).timesTranspose(pose.getBasis())};
}

void MassProperties::Add(const MassProperties& other) {
    float total = volume + other.volume;
    btVector3 common = center.lerp(other.center, other.volume / total);
    inertia += PointInertia(center - common) * volume;
    inertia += other.inertia + PointInertia(other.center - common) * other.volume;
    center = common;
    volume = total;
}

PrincipalAxes MassProperties::FindPrincipalAxes(float mass) const {
    constexpr float kJacobiTolerance = 1e-6f;
    constexpr int kJacobiSweeps = 20;
    btMatrix3x3 axes;
    btMatrix3x3 tensor = inertia * (mass / volume);
    tensor.diagonalize(axes, kJacobiTolerance, kJacobiSweeps);
    btVector3 moments(tensor[0][0], tensor[1][1], tensor[2][2]);
    moments.setMax(UniformVector(std::max(moments[moments.maxAxis()] * kMinInertiaRatio, kMinInertia)));
    return {btTransform(axes, center), moments};
}

} // namespace PhysicsKit
