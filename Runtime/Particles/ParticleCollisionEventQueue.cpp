#include "Runtime/Particles/ParticleCollisionEventQueue.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include <algorithm>

void ParticleCollisionEventQueue::SortCurrent() {
    std::ranges::sort(m_Events[m_Current], {}, &ParticleCollisionEvent::rigidbodyInstanceID);
}

void ParticleCollisionEventQueue::Swap() {
    SortCurrent();
    m_Current = 1 - m_Current;
    m_Events[m_Current].clear();
}

void ParticleCollisionEventQueue::Clear() {
    for (auto& events : m_Events) events.clear();
}

void ParticleCollisionEventQueue::SendMessages(Component& system) const {
    TempVector<InstanceID> targets; // a copy: a receiver may clear the queue
    for (const ParticleCollisionEvent& event : m_Events[1 - m_Current])
        if (targets.empty() || targets.back() != event.rigidbodyInstanceID)
            targets.push_back(event.rigidbodyInstanceID);
    SendParticleCollisionMessages(system, targets);
}

/// Whether a script has taken it away since the hit, also for an earlier message: a foe who dies in two flames at once
/// dies once.
static bool IsGone(Component& component) {
    const auto* collider = DynamicCast<Collider>(&component);
    return !component.IsActive() || IsDestroyedSoon(*component.GetGameObject()) || (collider && !collider->GetShape());
}

void SendParticleCollisionMessages(Component& sender, std::span<const InstanceID> targets) {
    for (InstanceID id : targets) {
        if (sender.IsDestroyed() || IsGone(sender)) return;
        Component* target = DynamicCast<Component>(InstanceIDMap::Find(id));
        if (!target || !target->GetGameObject() || IsGone(*target)) continue;
        GameObject *own = sender.GetGameObject(), *other = target->GetGameObject();
        own->SendMessage(kOnParticleCollision(other));
        if (!own->IsDestroyed() && !other->IsDestroyed()) other->SendMessage(kOnParticleCollision(own));
    }
}
