#include "Platform/Physics/Cloth/SkinConstraints.h"

namespace PhysicsKit {

static bool IsPinned(const ClothConstraint& constraint) { return !(constraint.maxDistance > 0); }

void SkinConstraints::BeginStep(Fabric& fabric) {
    if (lastPositions.size() != positions.size()) lastPositions = positions;
    for (size_t i = 0; i < GetCount(); ++i)
        if (IsPinned(coefficients[i])) fabric.particles[i].inverseMass = 0;
}

static Vec3 ClampLength(const Vec3& v, float limit) {
    const float length = Length(v);
    return length > limit ? v * (limit / length) : v;
}

static Vec3 ConstrainOffset(Vec3 offset, const Vec3& normal, const ClothConstraint& constraint) {
    if (IsPinned(constraint)) return {};
    const float limit = constraint.maxDistance;
    if (normal == Vec3{}) return ClampLength(offset, limit);

    const Vec3 across = WithoutPartAlong(offset, normal);
    const float narrowed = limit * std::max(1 - std::abs(constraint.maxDistanceBias), 0.0f);
    if (constraint.maxDistanceBias > 0) offset += ClampLength(across, narrowed) - across;
    if (constraint.maxDistanceBias < 0) offset = across + ClampLength(offset - across, narrowed);

    const float radius = constraint.collisionSphereRadius;
    const Vec3 center = normal * -(radius + constraint.collisionSphereDistance);
    if (Length(offset - center) < radius) offset = center + DirectionOrZero(offset - center) * radius;
    return ClampLength(offset, limit);
}

void SkinConstraints::Project(Fabric& fabric, float progress) const {
    for (size_t i = 0; i < GetCount(); ++i) {
        Vec3& position = fabric.particles[i].position;
        const Vec3 anchor = positions[i] - fabric.origin + (lastPositions[i] - positions[i]) * (1 - progress);
        const Vec3 offset = position - anchor;
        const Vec3 allowed = ConstrainOffset(offset, normals.empty() ? Vec3{} : normals[i], coefficients[i]);
        if (allowed != offset) position = anchor + allowed;
    }
}

} // namespace PhysicsKit
