#pragma once
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Particles/Modules/ParticleSystemModule.h"
#include "Runtime/Particles/Values/MinMaxGradient.h"
#include "Runtime/Particles/Values/ParticleRandom.h"

struct ParticleEmissionBatch;

/// What every particle starts with, and gravity. Its curves run over the system's time. It can't be disabled.
struct InitialModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "InitialModule";

    MinMaxCurve startLifetime, startSpeed;
    MinMaxGradient startColor;
    MinMaxCurve startSize;
    MinMaxCurve startRotation; // radians
    float gravityModifier = 0; // factor on the gravity of 3D physics
    float inheritVelocity = 0; // factor on the emitter's velocity
    int maxNumParticles = 1000;

    InitialModule() { enabled = true; }
    void Validate();
    void ResetSeed(const ParticleSystemSettings& settings);

    size_t GetParticleLimit() const;
    /// The particles from `first` on start at the matrix's origin and head along its z axis, at speed 1.
    void Start(const ParticleSystemSettings& settings, ParticleStorage& particles, const Matrix4x4f& emitMatrix,
               size_t first, float time);
    /// Appends the particles of the batch that are still alive, with their remaining lifetimes.
    void Emit(const ParticleSystemSettings& settings, const ParticleSystemState& state, ParticleStorage& particles,
              const ParticleEmissionBatch& batch);
    float GetStartSpeed(const ParticleSystemSettings& settings, const ParticleStorage& particles, size_t i,
                        float time) const;

    Vector3f GetGravity(const ParticleSystemSettings& settings, const ParticleSystemState& state) const;
    /// Runs first in a step: applies gravity, and zeroes the animated and angular velocities that other modules add to.
    void Update(const ParticleSystemSettings& settings, const ParticleSystemState& state, ParticleStorage& particles,
                size_t first, size_t end, float dt) const;

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(startLifetime, "startLifetime");
        transfer.Transfer(startSpeed, "startSpeed");
        transfer.Transfer(startColor, "startColor");
        transfer.Transfer(startSize, "startSize");
        transfer.Transfer(startRotation, "startRotation");
        transfer.Transfer(gravityModifier, "gravityModifier");
        transfer.Transfer(inheritVelocity, "inheritVelocity");
        transfer.Transfer(maxNumParticles, "maxNumParticles");
    }

private:
    float GetLifetime(float t, uint32_t draw) const;
    void StartParticle(ParticleStorage& particles, size_t i, const Matrix4x4f& emitMatrix, float t, uint32_t draw);

    Rand m_Random{0};
};
