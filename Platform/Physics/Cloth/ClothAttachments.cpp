#include "Platform/Physics/Cloth/ClothAttachments.h"
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Shape.h"

namespace PhysicsKit {

void ClothAttachments::Attach(const Fabric& fabric, Shape& shape, float radius, bool twoWay, bool tearable) {
    const Pose pose = shape.GetGlobalPose();
    const size_t first = m_Pins.size();
    m_PinOfParticle.resize(fabric.particles.size(), kFree);
    for (size_t i = 0; i < fabric.particles.size(); ++i) {
        const Vec3& position = fabric.particles[i].position;
        Penetration overlap;
        if (Holds(i) || !shape.FindPenetration({position, position, radius}, overlap)) continue;
        m_PinOfParticle[i] = int(m_Pins.size());
        m_Pins.push_back({&shape, uint16_t(i), twoWay, tearable, 0, ToLocal(pose, position), position, {}});
    }
    for (Pin& pin : std::span(m_Pins).subspan(first)) pin.shapePinCount = int(m_Pins.size() - first);
}

bool ClothAttachments::Detach(const Shape& shape) {
    const size_t countBefore = m_Pins.size();
    for (Pin& pin : m_Pins)
        if (pin.shape == &shape) pin.shape = nullptr;
    DropLoosePins();
    return m_Pins.size() != countBefore;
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

void ClothAttachments::BeginStep(Fabric& fabric, float response, int substeps) {
    for (Pin& pin : m_Pins) {
        ClothParticle& particle = fabric.particles[pin.particle];
        pin.target = ToWorld(pin.shape->GetGlobalPose(), pin.local);
        pin.stride = (pin.target - particle.position) * (1.0f / float(substeps));
        const Actor& actor = pin.shape->GetActor();
        const bool givesWay = pin.twoWay && actor.IsDynamic() && !actor.IsKinematic();
        // It gathers no velocity from substep to substep, which a lower mass makes up for.
        particle.inverseMass = givesWay ? response * float(substeps * pin.shapePinCount) / actor.GetMass() : 0;
    }
}

void ClothAttachments::Carry(Fabric& fabric) const {
    for (const Pin& pin : m_Pins) {
        ClothParticle& particle = fabric.particles[pin.particle];
        particle.position = particle.previous + pin.stride;
    }
}

void ClothAttachments::EndStep(Fabric& fabric, float seconds, float tearFactor) {
    bool anyIsTearable = false;
    for (const Pin& pin : m_Pins) {
        ClothParticle& particle = fabric.particles[pin.particle];
        const Vec3 givenWay = particle.position - pin.target;
        if (particle.inverseMass > 0 && IsUsable(givenWay)) {
            Actor& actor = pin.shape->GetActor();
            const float massShare = actor.GetMass() / float(pin.shapePinCount);
            actor.AddForceAtPoint(givenWay * (massShare / seconds), pin.target, ForceMode::Impulse);
        }
        particle.position = pin.target;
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
