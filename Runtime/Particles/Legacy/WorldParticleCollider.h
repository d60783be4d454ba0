#pragma once
#include "Runtime/Objects/Component.h"
#include "Runtime/Particles/Legacy/LegacyParticle.h"

/// Bounces the particles of the legacy emitter beside it off the colliders of 3D physics.
class WorldParticleCollider : public Component {
    LEGACY_PARTICLE_CLASS(WorldParticleCollider, Component, 76)

    float minSpeed = 0;        // particles that leave a hit more slowly are removed
    float bounceFactor = 0.5f; // factor on the velocity at a hit
    float energyLoss = 0;      // seconds of life that a hit takes
    uint32_t layerMask = ~0u;
    bool sendCollisionMessages = false;

    void UpdateParticleCollider(LegacyParticles& particles, LegacyParticleInfo& info, float dt);
};
