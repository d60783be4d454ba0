#pragma once
#include "Platform/Physics/Cloth.h"
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

/// Keeps particles near a skinned surface, which moves from `lastPositions` to `positions` over a step. Particles
/// without a position or coefficients are free.
class SkinConstraints {
public:
    void BeginStep(Fabric& fabric);
    void Project(Fabric& fabric, float progress) const; // the part of the step that has passed, up to 1
    void EndStep() { lastPositions = positions; }

    std::vector<Vec3> positions, lastPositions;
    std::vector<Vec3> normals; // unit vectors, or empty
    std::vector<ClothConstraint> coefficients;

private:
    size_t GetCount() const { return std::min(positions.size(), coefficients.size()); }
};

} // namespace PhysicsKit
