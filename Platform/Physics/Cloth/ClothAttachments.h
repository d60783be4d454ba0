#pragma once
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

class Shape;

/// Pins particles to shapes. During a step, each pinned particle moves to where its shape has gone.
///
/// With a two-way pin, the particle gives way to the cloth as if it had its share of the body's mass, and that
/// displacement becomes an impulse on the body. Unlike a measured force, it is bounded by the cloth's own motion, so a
/// light body on a heavy cloth stays stable.
class ClothAttachments {
public:
    /// Pins the free particles that are within `radius` of the shape.
    void Attach(const Fabric& fabric, Shape& shape, float radius, bool twoWay, bool tearable);
    /// Returns true if the shape held a particle. Its pins are loose until the next step drops them: a collider gets
    /// another shape when it joins or leaves a body, and a flag stays on the pole that somebody picks up.
    bool Detach(const Shape& shape);
    void Reattach(Shape& shape); // takes over the loose pins of a shape with the same user ID
    void DropLoosePins();
    bool HaveShapesMoved() const; // since the last step
    bool Holds(size_t particle) const {
        return particle < m_PinOfParticle.size() && m_PinOfParticle[particle] != kFree;
    }

    /// Takes the whole cloth along if the shapes that hold it were teleported since the last step, and returns true
    /// then. Otherwise it would be strung out over the way, and come to rest in a tangle.
    bool FollowTeleport(Fabric& fabric);
    /// Takes a cloth that stands still along with the first shape that holds it. Returns true if that has moved.
    bool FollowWithoutMotion(Fabric& fabric);

    // The stages of a step, in this order.
    void BeginStep(Fabric& fabric, float response, int substeps);
    bool HoldAny() const { return !m_Pins.empty(); }
    Vec3 GetVelocity(const Fabric& fabric, float seconds) const; // of the pinned particles, on average; 0 without any
    void Carry(Fabric& fabric) const; // in each substep, in place of the pinned particles' own motion
    void EndStep(Fabric& fabric, float seconds, float tearFactor);

private:
    static constexpr int kFree = -1;
    struct Pin {
        Shape* shape; // null while the pin is loose
        int shapeUserID;
        uint16_t particle;
        bool twoWay, tearable;
        int shapePinCount = 0; // pins of the same attachment, which share the body's mass
        Pose pose;             // the shape's, when the cloth last followed it
        Vec3 local;            // the particle's position in the shape's space
        Vec3 target;           // its position in the world at the end of the step
        Vec3 motion = {};      // of the shape at that place, from step to step
        Vec3 stride = {};      // the particle's motion in each substep
        float bodyShare = 0;   // this pin's share of the body's mass in kg; 0 for a one-way pin
        Vec3 givenWay = {};    // displacement from the target in the last step
    };
    static void MoveRigidly(Fabric& fabric, const Pose& from, const Pose& to);

    std::vector<Pin> m_Pins;
    std::vector<int> m_PinOfParticle; // index into m_Pins for each particle, or kFree
};

} // namespace PhysicsKit
