#pragma once
#include "Runtime/Objects/Component.h"
#include "Runtime/Particles/Legacy/LegacyParticle.h"

/// Bounces the particles of the legacy emitter beside it off the colliders of 3D physics.
class WorldParticleCollider : public Component {
    LEGACY_PARTICLE_CLASS(WorldParticleCollider, Component, 76)

    float minSpeed = 0;        // a particle that leaves a hit slower is removed
    float bounceFactor = 0.5f; // on the velocity
    float energyLoss = 0;      // seconds of life for each hit
    uint32_t layerMask = ~0u;
    bool sendCollisionMessages = false;

    void UpdateParticleCollider(LegacyParticles& particles, LegacyParticleInfo& info, float dt);
};
