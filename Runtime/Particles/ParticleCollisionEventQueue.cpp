#include "Runtime/Particles/ParticleCollisionEventQueue.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/Rigidbody.h"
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

void ParticleCollisionEventQueue::SendMessages(Component& system, uint64_t moment) const {
    TempVector<InstanceID> targets; // a copy: a receiver may clear the queue
    for (const ParticleCollisionEvent& event : m_Events[1 - m_Current])
        if (targets.empty() || targets.back() != event.rigidbodyInstanceID)
            targets.push_back(event.rigidbodyInstanceID);
    SendParticleCollisionMessages(system, targets, moment);
}

static bool IsGoneSince(uint64_t moment, Object* colliderOrBody) {
    if (const auto* body = DynamicCast<Rigidbody>(colliderOrBody)) return body->IsGoneSince(moment);
    const auto* collider = DynamicCast<Collider>(colliderOrBody);
    return !collider || collider->IsGoneSince(moment);
}

void SendParticleCollisionMessages(Component& sender, std::span<const InstanceID> targets, uint64_t moment) {
    for (InstanceID id : targets) {
        if (sender.IsDestroyed() || !sender.IsActive() || IsDestroyedSoon(*sender.GetGameObject())) return;
        Object* target = InstanceIDMap::Find(id);
        if (IsGoneSince(moment, target)) continue;
        GameObject *own = sender.GetGameObject(), *other = static_cast<Component*>(target)->GetGameObject();
        own->SendMessage(kOnParticleCollision(other));
        if (!own->IsDestroyed() && !other->IsDestroyed()) other->SendMessage(kOnParticleCollision(own));
    }
}
