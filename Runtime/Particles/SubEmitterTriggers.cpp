#include "Runtime/Particles/SubEmitterTriggers.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Particles/SimulationSpace.h"

size_t TriggerSubEmitter(EmissionAccumulator& accumulator, const ParticleSystemSettings& settings,
                         ParticleSystemState& state, const ParticleStorage& particles, SubEmitterKind kind, int index,
                         size_t particle, float time, float dt, float length) {
    const ParticleSubEmitterEntry& child = state.subEmitters[kind][size_t(index)];
    const auto [position, velocity] = GetParticleWorldPositionAndVelocity(settings, state, particles, particle);
    const EmissionCounts counts =
        child.emission->CalculateEmission(accumulator, velocity, time, std::min(length, time + dt), dt, length);
    if (counts.total == 0) return 0;

    const ParticleTriggerEvent event = {.accumulator = accumulator,
                                        .position = position,
                                        .velocity = velocity,
                                        .kind = kind,
                                        .index = index,
                                        .counts = counts,
                                        .step = dt,
                                        .time = time,
                                        .age = state.deferTriggers ? 0 : state.timeAhead};
    if (!state.deferTriggers)
        child.system->EmitFromTrigger(event, ParticleSystem::kToStaging);
    else if (state.triggerQueue.size() < kMaxTriggersPerUpdate)
        state.triggerQueue.push_back(event);
    return counts.total;
}

void TriggerSubEmittersOnce(const ParticleSystemSettings& settings, ParticleSystemState& state,
                            const ParticleStorage& particles, SubEmitterKind kind, size_t particle) {
    for (int index = 0; index < int(state.subEmitters[kind].size()); ++index) {
        EmissionAccumulator fresh;
        TriggerSubEmitter(fresh, settings, state, particles, kind, index, particle, 0, kNegligibleTime, 1);
    }
}

void KillParticleWithDeathSubEmitters(const ParticleSystemSettings& settings, ParticleSystemState& state,
                                      ParticleStorage& particles, size_t particle, size_t& count) {
    TriggerSubEmittersOnce(settings, state, particles, kSubEmitterDeath, particle);
    particles.CopyParticle(particle, --count);
}

void KillExpiredParticles(const ParticleSystemSettings& settings, ParticleSystemState& state,
                          ParticleStorage& particles, size_t first) {
    const float* lifetimes = particles.lifetime.data();
    size_t count = particles.GetCount();
    for (size_t i = first;;) {
        i = size_t(std::find_if(lifetimes + i, lifetimes + count, [](float left) { return left < 0; }) - lifetimes);
        if (i == count) break;
        KillParticleWithDeathSubEmitters(settings, state, particles, i, count);
    }
    particles.Resize(count);
}
