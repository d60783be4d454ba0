#pragma once
#include "Runtime/Objects/Component.h"
#include "Runtime/Particles/Legacy/LegacyParticle.h"

/// Ages, colours, pushes and turns the particles of the legacy emitter beside it.
class ParticleAnimator : public Component {
    LEGACY_PARTICLE_CLASS(ParticleAnimator, Component, 12)
    static constexpr int kColorKeyCount = 5;
    enum Autodestruct : int { kAutodestructOff, kAwaitsParticles, kHasSeenParticles };

    Vector3f worldRotationAxis, localRotationAxis; // velocities turn about their sum, in radians per second
    Vector3f randomForce;                          // amplitude on each axis
    Vector3f force;
    float damping = 1;                            // factor on the velocity, per second
    float sizeGrow = 0;                           // relative growth per second
    ColorRGBA32 colorKeys[kColorKeyCount];        // from birth to death
    Autodestruct autodestruct = kAutodestructOff; // destroys the game object when the last particle is gone
    bool animateColor = false;
    bool stopSimulation = false;

    void UpdateAnimator(LegacyParticles& particles, LegacyParticleInfo& info, float dt);
    bool ShouldAutodestruct(const LegacyParticleInfo& info) const;

    static void CleanupClass();

private:
    void AnimateParticles(LegacyParticles& particles, LegacyParticleInfo& info, float dt) const;
    ColorRGBA32 GetColor(const LegacyParticle& particle) const;
};
