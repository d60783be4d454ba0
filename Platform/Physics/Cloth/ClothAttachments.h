#pragma once
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

class Shape;

/// Particles that are pinned to shapes. A step carries each to where its shape has gone.
///
/// A two-way pin gives way to the cloth as its share of the body would, and the body gets that displacement as an
/// impulse. Unlike a measured force this is bounded by the cloth's own motion, so a light body on a heavy cloth is
/// stable.
class ClothAttachments {
public:
    void Attach(const Fabric& fabric, Shape& shape, float radius, bool twoWay, bool tearable);
    bool Detach(const Shape& shape); // whether it held anything
    bool HaveShapesMoved() const;
    bool Holds(size_t particle) const {
        return particle < m_PinOfParticle.size() && m_PinOfParticle[particle] != kFree;
    }

    void BeginStep(Fabric& fabric, float response, int substeps);
    void Carry(Fabric& fabric) const; // by one substep, in place of the particles' own motion
    void EndStep(Fabric& fabric, float seconds, float tearFactor);

private:
    static constexpr int kFree = -1;
    struct Pin {
        Shape* shape; // null once it has let go
        uint16_t particle;
        bool twoWay, tearable;
        int shapePinCount;
        Vec3 local;          // in the shape's space
        Vec3 target;         // in the world, at the end of the step
        Vec3 stride;         // of one substep
        float bodyShare = 0; // kg of the body that it moves with; 0 unless it gives way
        Vec3 givenWay = {};  // in the last step
    };
    void DropLoosePins();

    std::vector<Pin> m_Pins;
    std::vector<int> m_PinOfParticle;
};

} // namespace PhysicsKit
