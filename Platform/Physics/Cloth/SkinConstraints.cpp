/*
 * Ties cloth to a moving skin in two ways: Project keeps each particle within a region around its
 * skinned point, and HoldBack limits its distance from a pinned particle. The tethers depend on
 * which particles are pinned and on the rest lengths of the edges. BeginStep turns them into
 * limits for both ends of the step, so it has to come before HoldBack, which blends between the
 * two.
 */
#include "Platform/Physics/Cloth/SkinConstraints.h"
#include <limits>

namespace PhysicsKit {

// Written as a negation so that NaN counts as pinned, like zero and negative distances.
static bool IsPinned(const ClothConstraint& constraint) { return !(constraint.maxDistance > 0); }

void SkinConstraints::SetCoefficients(std::span<const ClothConstraint> newCoefficients, const Fabric& fabric) {
    // Tether lengths don't depend on how far a free particle may go, so only a change of pins
    // needs the costly search. A different count also compares as unequal, which keeps one tether
    // for each coefficient.
    const bool samePins = std::ranges::equal(m_Coefficients, newCoefficients, {}, IsPinned, IsPinned);
    m_Coefficients.assign(newCoefficients.begin(), newCoefficients.end());
    if (!samePins) FindTethers(fabric);
}

void SkinConstraints::FindTethers(const Fabric& fabric) {
    m_Tethers.clear();
    for (const ClothConstraint& constraint : m_Coefficients)
        m_Tethers.push_back(
            {uint16_t(m_Tethers.size()), IsPinned(constraint) ? 0 : std::numeric_limits<float>::infinity()});
    bool isDone = m_Tethers.empty();
    while (!isDone) {
        isDone = true;
        auto shorten = [&](Tether& tether, const Tether& neighbour, float distance) {
            const Tether throughNeighbour = {neighbour.holder, neighbour.length + distance};
            if (!(throughNeighbour.length < tether.length)) return;
            tether = throughNeighbour;
            isDone = false;
        };
        fabric.ForEachEdge([&](uint16_t a, uint16_t b, float length) {
            shorten(m_Tethers[a], m_Tethers[b], length);
            shorten(m_Tethers[b], m_Tethers[a], length);
        });
    }
}

void SkinConstraints::BeginStep(Fabric& fabric, float slack) {
    if (lastPositions.size() != positions.size()) lastPositions = positions;
    for (size_t i = 0; i < GetCount(); ++i)
        if (IsPinned(m_Coefficients[i])) fabric.particles[i].inverseMass = 0;
    // A pose that stretches the skin, such as a stride, stretches the cloth too. If it were held back from there, it
    // would be flung up.
    for (size_t i = 0; i < GetCount(); ++i) {
        Tether& tether = m_Tethers[i];
        auto limitIn = [&](const std::vector<Vec3>& pose) {
            // A tether of 2 m with a slack of 0.01 may reach 2 * (1 + 0.02) = 2.04 m, or further
            // if the pose itself does.
            return std::max(tether.length * (1 + slack * tether.length), Length(pose[i] - pose[tether.holder]));
        };
        tether.firstLimit = limitIn(lastPositions);
        tether.lastLimit = limitIn(positions);
    }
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
    // A positive bias narrows the motion along the surface, a negative one that along the normal.
    // With a limit of 0.1 m, a bias of 0.75 leaves 0.025 m, and 1 leaves none.
    if (constraint.maxDistanceBias > 0) offset += ClampLength(across, narrowed) - across;
    if (constraint.maxDistanceBias < 0) offset = across + ClampLength(offset - across, narrowed);

    const float radius = constraint.collisionSphereRadius;
    // The sphere lies behind the surface, its nearest point collisionSphereDistance away from the
    // anchor.
    const Vec3 center = normal * -(radius + constraint.collisionSphereDistance);
    if (Length(offset - center) < radius) offset = center + DirectionOrZero(offset - center) * radius;
    // Comes last, since the push out of the sphere may have exceeded the limit.
    return ClampLength(offset, limit);
}

void SkinConstraints::HoldBack(Fabric& fabric, float progress) const {
    for (size_t i = 0; i < GetCount(); ++i) {
        const Tether& tether = m_Tethers[i];
        if (tether.holder == i) continue;
        const float limit = std::lerp(tether.firstLimit, tether.lastLimit, progress);
        const Vec3& held = fabric.particles[tether.holder].position;
        const Vec3 span = fabric.particles[i].position - held;
        const float squared = Dot(span, span);
        if (squared > limit * limit) fabric.particles[i].position = held + span * (limit / std::sqrt(squared));
    }
}

void SkinConstraints::Project(Fabric& fabric, float progress) const {
    for (size_t i = 0; i < GetCount(); ++i) {
        Vec3& position = fabric.particles[i].position;
        // Subtracting the origin first keeps large world coordinates out of the sum. The anchor
        // runs from the last position at progress 0 to the new one at 1.
        const Vec3 anchor = positions[i] - fabric.origin + (lastPositions[i] - positions[i]) * (1 - progress);
        const Vec3 offset = position - anchor;
        const Vec3 allowed = ConstrainOffset(offset, normals.empty() ? Vec3{} : normals[i], m_Coefficients[i]);
        // Adding the anchor back to an unchanged offset could still shift the particle by a
        // rounding error.
        if (allowed != offset) position = anchor + allowed;
    }
}

} // namespace PhysicsKit
