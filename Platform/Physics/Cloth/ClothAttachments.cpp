#include "Platform/Physics/Cloth/ClothAttachments.h"
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Shape.h"
#include <utility>

namespace PhysicsKit {

/// Damps the pull on two-way bodies, which react one step late. If it is too small, they bounce on the cloth.
static constexpr float kPullDamping = 0.5f;

/// Returns a lower bound of the mass that a push at this point has to move. A push off the centre of mass also turns
/// the body, and so meets less.
static float GetEffectiveMass(const Actor& actor, const Vec3& point) {
    const BodyDesc body = actor.SaveBodyToDesc();
    const Vec3 lever = ToLocal(body.massPose, ToLocal(actor.GetGlobalPose(), point));
    float inverseMass = 1 / body.mass;
    for (float Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z})
        if (body.inertia.*axis > 0) inverseMass += (Dot(lever, lever) - lever.*axis * lever.*axis) / body.inertia.*axis;
    return 1 / inverseMass;
}

void ClothAttachments::Attach(const Fabric& fabric, Shape& shape, float radius, bool twoWay, bool tearable) {
    DropLoosePins();
    const Pose pose = shape.GetGlobalPose();
    const size_t first = m_Pins.size();
    m_PinOfParticle.resize(fabric.particles.size(), kFree);
    for (size_t i = 0; i < fabric.particles.size(); ++i) {
        const Vec3& position = fabric.particles[i].position;
        Penetration overlap;
        if (Holds(i) || !shape.FindPenetration({position, position, radius}, overlap)) continue;
        m_PinOfParticle[i] = int(m_Pins.size());
        m_Pins.push_back({.shape = &shape,
                          .shapeUserID = shape.GetDesc().userID,
                          .particle = uint16_t(i),
                          .twoWay = twoWay,
                          .tearable = tearable,
                          .pose = pose,
                          .local = ToLocal(pose, position),
                          .target = position});
    }
    for (Pin& pin : std::span(m_Pins).subspan(first)) pin.shapePinCount = int(m_Pins.size() - first);
}

bool ClothAttachments::Detach(const Shape& shape) {
    bool held = false;
    for (Pin& pin : m_Pins) {
        if (pin.shape != &shape) continue;
        pin.shape = nullptr;
        held = true;
    }
    return held;
}

void ClothAttachments::Reattach(Shape& shape) {
    const int userID = shape.GetDesc().userID;
    if (userID == 0) return;
    for (Pin& pin : m_Pins)
        if (!pin.shape && pin.shapeUserID == userID) pin.shape = &shape;
}

void ClothAttachments::DropLoosePins() {
    if (!std::erase_if(m_Pins, [](const Pin& pin) { return !pin.shape; })) return;
    std::ranges::fill(m_PinOfParticle, kFree);
    for (size_t i = 0; i < m_Pins.size(); ++i) m_PinOfParticle[m_Pins[i].particle] = int(i);
}

bool ClothAttachments::HaveShapesMoved() const {
    return std::ranges::any_of(
        m_Pins, [](const Pin& pin) { return ToWorld(pin.shape->GetGlobalPose(), pin.local) != pin.target; });
}

bool ClothAttachments::FollowTeleport(Fabric& fabric) {
    if (m_Pins.empty()) return false;
    Bounds bounds{fabric.particles[0].position, fabric.particles[0].position};
    for (const ClothParticle& particle : fabric.particles) Enclose(bounds, particle.position, 0);
    const float size = Length(bounds.max - bounds.min);

    // No motion changes by more than the cloth's own size from one step to the next.
    const Pose from = m_Pins[0].pose;
    const Pose to = m_Pins[0].shape->GetGlobalPose();
    bool isTeleport = true;
    for (Pin& pin : m_Pins) {
        const Pose pose = pin.shape->GetGlobalPose();
        const Vec3 motion = ToWorld(pose, pin.local) - ToWorld(pin.pose, pin.local);
        isTeleport &= Length(motion - pin.motion) > size;
        pin.motion = motion;
        pin.pose = pose;
    }
    if (!isTeleport) return false;
    MoveRigidly(fabric, from, to);
    return true;
}

bool ClothAttachments::FollowWithoutMotion(Fabric& fabric) {
    if (m_Pins.empty()) return false;
    const Pose from = m_Pins[0].pose;
    const Pose to = m_Pins[0].shape->GetGlobalPose();
    for (Pin& pin : m_Pins) {
        pin.pose = pin.shape->GetGlobalPose();
        pin.motion = {};
    }
    if (from == to) return false;
    MoveRigidly(fabric, from, to);
    return true;
}

void ClothAttachments::MoveRigidly(Fabric& fabric, const Pose& from, const Pose& to) {
    auto carry = [&](const Vec3& point) { return ToWorld(to, ToLocal(from, point)); };
    for (ClothParticle& particle : fabric.particles) {
        const Vec3 position = carry(particle.position);
        particle.velocity = carry(particle.position + particle.velocity) - position;
        particle.position = position;
    }
}

void ClothAttachments::BeginStep(Fabric& fabric, float response, int substeps) {
    for (Pin& pin : m_Pins) {
        ClothParticle& particle = fabric.particles[pin.particle];
        pin.target = ToWorld(pin.shape->GetGlobalPose(), pin.local);
        pin.stride = (pin.target - particle.position) * (1.0f / float(substeps));
        const Actor& actor = pin.shape->GetActor();
        const bool givesWay = pin.twoWay && response > 0 && actor.IsDynamic() && !actor.IsKinematic();
        pin.bodyShare = givesWay ? GetEffectiveMass(actor, pin.target) / float(pin.shapePinCount) : 0;
        // A pinned particle gains no velocity from substep to substep. A lower mass makes up for that.
        particle.inverseMass = givesWay ? response * float(substeps) / pin.bodyShare : 0;
    }
}

Vec3 ClothAttachments::GetVelocity(const Fabric& fabric, float seconds) const {
    Vec3 motion;
    for (const Pin& pin : m_Pins) motion += pin.target - fabric.particles[pin.particle].position;
    return m_Pins.empty() ? Vec3{} : motion * (1 / (seconds * float(m_Pins.size())));
}

void ClothAttachments::Carry(Fabric& fabric) const {
    for (const Pin& pin : m_Pins) {
        ClothParticle& particle = fabric.particles[pin.particle];
        particle.position = particle.previous + pin.stride;
    }
}

void ClothAttachments::EndStep(Fabric& fabric, float seconds, float tearFactor) {
    bool anyIsTearable = false;
    for (Pin& pin : m_Pins) {
        ClothParticle& particle = fabric.particles[pin.particle];
        if (pin.bodyShare > 0) {
            const Vec3 givenWay = particle.position - pin.target;
            const Vec3 pull = givenWay + (givenWay - std::exchange(pin.givenWay, givenWay)) * kPullDamping;
            pin.shape->GetActor().AddForceAtPoint(pull * (pin.bodyShare / seconds), pin.target, ForceMode::Impulse);
        } else {
            particle.position = pin.target;
        }
        anyIsTearable |= pin.tearable;
    }
    if (!anyIsTearable) return;
    fabric.ForEachOverstretched(tearFactor, [&](uint16_t particle) {
        if (!Holds(particle)) return;
        Pin& pin = m_Pins[size_t(m_PinOfParticle[particle])];
        if (pin.tearable) pin.shape = nullptr;
    });
    DropLoosePins();
}

} // namespace PhysicsKit
