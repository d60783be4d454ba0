#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Particles/ParticleEmission.h"

class ParticleSystem;
struct EmissionModule;
struct ParticleStorage;
struct ParticleSystemSettings;
struct ParticleSystemState;

// How a particle makes another system emit. Inside a job the request is queued in the parent's state; on the main
// thread the child emits at once.

enum SubEmitterKind : int { kSubEmitterBirth, kSubEmitterCollision, kSubEmitterDeath };
constexpr int kSubEmitterKindCount = 3;
constexpr int kMaxSubEmittersOfAKind = 2;

/// What the parent's job knows of a child during one update.
struct ParticleSubEmitterEntry {
    ParticleSystem* system = nullptr;         // the job never touches it
    const EmissionModule* emission = nullptr; // the child's module, which no job writes
    float startDelay = 0;
    float duration = 0; // the largest float if the child loops
};

struct ParticleTriggerEvent {
    EmissionAccumulator accumulator;
    Vector3f position, velocity; // of the parent particle, in world space
    SubEmitterKind kind = kSubEmitterBirth;
    int index = 0; // into the parent's subEmitters of that kind
    EmissionCounts counts;
    float step = 0;
    float time = 0; // the child's time at the start of the step
    float age = 0;  // seconds since it was queued
};
constexpr size_t kMaxTriggersPerUpdate = 1024; // for one system; further ones are dropped

/// Emits what the child's rate and bursts give for `dt` seconds from `time` on, at the particle. Returns the count.
size_t TriggerSubEmitter(EmissionAccumulator& accumulator, const ParticleSystemSettings& settings,
                         ParticleSystemState& state, const ParticleStorage& particles, SubEmitterKind kind, int index,
                         size_t particle, float time, float dt, float length);

/// After a collision or a death: each child of the kind emits its bursts of time 0.
void TriggerSubEmittersOnce(const ParticleSystemSettings& settings, ParticleSystemState& state,
                            const ParticleStorage& particles, SubEmitterKind kind, size_t particle);

/// Triggers the death sub-emitters, moves the last of `count` particles into the dead one's place, and decrements
/// `count`. The caller resizes the storage afterwards.
void KillParticleWithDeathSubEmitters(const ParticleSystemSettings& settings, ParticleSystemState& state,
                                      ParticleStorage& particles, size_t particle, size_t& count);

/// Kills all particles from `first` on whose lifetime is below 0, in that way, and resizes the storage.
void KillExpiredParticles(const ParticleSystemSettings& settings, ParticleSystemState& state,
                          ParticleStorage& particles, size_t first);
