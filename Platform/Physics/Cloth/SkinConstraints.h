#pragma once
#include "Platform/Physics/Cloth.h"
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

/// Keeps particles near a skinned surface. Over a step that surface moves from its last pose to `positions`. Nothing
/// is constrained until each particle has a position and coefficients.
class SkinConstraints {
public:
    void BeginStep(Fabric& fabric);
    void Project(Fabric& fabric, float progress) const; // 1 in the last substep
    void EndStep() { lastPositions = positions; }

    std::vector<Vec3> positions, lastPositions;
    std::vector<Vec3> normals; // unit vectors, or none
    std::vector<ClothConstraint> coefficients;

private:
    size_t GetCount() const { return std::min(positions.size(), coefficients.size()); }
};

} // namespace PhysicsKit
