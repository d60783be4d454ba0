#include "Runtime/Particles/Modules/SubModule.h"
#include "Runtime/Particles/ParticleSystem.h"

static_assert(ParticleStorage::kMaxEmitAccumulators == kMaxSubEmittersOfAKind);

SubModule::SubModule() = default; // defined here, as references need the complete ParticleSystem

int SubModule::GetEmittersOfKind(SubEmitterKind kind, EmittersOfAKind& found) const {
    found = {};
    int count = 0;
    for (ParticleSystem* system : emitters[kind])
        if (system) found[size_t(count++)] = system;
    return count;
}

int SubModule::GetSubEmitters(Emitters& found) const {
    found = {};
    int count = 0;
    for (const auto& ofAKind : emitters)
        for (ParticleSystem* system : ofAKind)
            if (system) found[size_t(count++)] = system;
    return count;
}

void SubModule::UpdateBirth(const ParticleSystemSettings& settings, ParticleSystemState& state,
                            ParticleStorage& particles, size_t first, size_t end, float dt) {
    // Ages carry rounding errors. All windows end a little early, so that none of them begins or ends at a round time,
    // where bursts are.
    constexpr float kSlack = 1e-6f; // as a fraction of the particle's lifetime
    for (int k = 0; k < int(state.subEmitters[kSubEmitterBirth].size()); ++k) {
        const ParticleSubEmitterEntry& child = state.subEmitters[kSubEmitterBirth][size_t(k)];
        for (size_t i = first; i < end; ++i) {
            const float to = particles.GetSecondsLived(i) - kSlack * particles.startLifetime[i] - child.startDelay;
            const float from = std::max(to - dt, 0.f);
            if (to <= 0 || from >= child.duration) continue;
            EmissionAccumulator accumulator = {.remainder = particles.emitAccumulators[k][i]};
            TriggerSubEmitter(accumulator, settings, state, particles, kSubEmitterBirth, k, i, from, to - from,
                              child.duration);
            particles.emitAccumulators[k][i] = accumulator.remainder;
        }
    }
}
