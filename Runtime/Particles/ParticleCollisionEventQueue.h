#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/ClassRegistry.h"

class Component;

/// A particle's hit on a collider, in world space.
struct ParticleCollisionEvent {
    Vector3f intersection, normal;
    Vector3f velocity; // the particle's, before the bounce
    InstanceID colliderInstanceID = 0;
    InstanceID rigidbodyInstanceID = 0; // the collider's ID if it has no rigid body
};

/// Double buffer of one system's collisions: its job adds to the current side, the main thread swaps and sends.
class ParticleCollisionEventQueue {
public:
    void Add(const ParticleCollisionEvent& event) { m_Events[m_Current].push_back(event); }
    void Swap();
    /// Sends OnParticleCollision to both sides, once for each rigid body that was hit before the last swap. The
    /// receivers may destroy anything.
    void SendMessages(Component& system) const;
    void Clear();

private:
    void SortCurrent(); // by rigid body, so that each gets one message

    Vector<ParticleCollisionEvent, MemLabel::DynamicArray> m_Events[2];
    int m_Current = 0;
};

/// Sends OnParticleCollision for each collider or body: to the sender's game object, then to the target's.
void SendParticleCollisionMessages(Component& sender, std::span<const InstanceID> targets);
