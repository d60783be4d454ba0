#pragma once
#include "Platform/Physics/Cloth.h"
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

/// Keeps particles near a skinned surface, which moves from `lastPositions` to `positions` over a step. Particles
/// without a position or coefficients are free.
class SkinConstraints {
public:
    /// Cloth of the length L, in metres, may stretch by slack * L²: its lower parts pull at the upper ones.
    void BeginStep(Fabric& fabric, float slack);
    void Project(Fabric& fabric, float progress) const; // the part of the step that has passed, up to 1

    /// Keeps particles as near to the pinned ones as the edges between them reach. The fabric alone gives way when a
    /// wearer jumps, and would then spring up like rubber.
    void HoldBack(Fabric& fabric, float progress) const;

    void EndStep() { lastPositions = positions; }

    void SetCoefficients(std::span<const ClothConstraint> newCoefficients, const Fabric& fabric);
    void FindTethers(const Fabric& fabric); // has to follow a change of the fabric's scale

    std::vector<Vec3> positions, lastPositions;
    std::vector<Vec3> normals; // unit vectors, or empty

private:
    /// The nearest pinned particle, and how far the edges between them let the other one get from it.
    struct Tether {
        uint16_t holder;
        float length;
        float firstLimit = 0, lastLimit = 0; // in this step
    };

    size_t GetCount() const { return std::min(positions.size(), m_Coefficients.size()); }

    std::vector<ClothConstraint> m_Coefficients;
    std::vector<Tether> m_Tethers; // one for each of the coefficients
};

} // namespace PhysicsKit
