#include "Runtime/Particles/ParticleCollisionEventQueue.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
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

void SendParticleCollisionMessages(Component& sender, std::span<const InstanceID> targets) {
    for (InstanceID id : targets) {
        if (sender.IsDestroyed()) return;
        const auto* target = static_cast<Component*>(InstanceIDMap::Find(id));
        if (!target) continue;
        GameObject *own = sender.GetGameObject(), *other = target->GetGameObject();
        own->SendMessage(kOnParticleCollision(other));
        if (!own->IsDestroyed() && !other->IsDestroyed()) other->SendMessage(kOnParticleCollision(own));
    }
}
