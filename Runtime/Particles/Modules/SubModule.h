#pragma once
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Particles/Modules/ParticleSystemModule.h"
#include "Runtime/Particles/SubEmitterTriggers.h"

/// Names other systems that emit from this one's particles: all their life (birth), when they collide, when they die.
/// The queries resolve references, so they are for the main thread; they pack the live systems to the front of `found`
/// and return their number.
struct SubModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "SubModule";
    using EmittersOfAKind = std::array<ParticleSystem*, kMaxSubEmittersOfAKind>;
    using Emitters = std::array<ParticleSystem*, kMaxSubEmittersOfAKind * kSubEmitterKindCount>;

    PPtr<ParticleSystem> emitters[kSubEmitterKindCount][kMaxSubEmittersOfAKind];

    SubModule();
    int GetEmittersOfKind(SubEmitterKind kind, EmittersOfAKind& found) const;
    int GetSubEmitters(Emitters& found) const;

    /// Each birth sub-emitter emits at each particle, with the particle's age as its time.
    static void UpdateBirth(const ParticleSystemSettings& settings, ParticleSystemState& state,
                            ParticleStorage& particles, size_t first, size_t end, float dt);

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(emitters[kSubEmitterBirth][0], "subEmitterBirth");
        transfer.Transfer(emitters[kSubEmitterBirth][1], "subEmitterBirth1");
        transfer.Transfer(emitters[kSubEmitterCollision][0], "subEmitterCollision");
        transfer.Transfer(emitters[kSubEmitterCollision][1], "subEmitterCollision1");
        transfer.Transfer(emitters[kSubEmitterDeath][0], "subEmitterDeath");
        transfer.Transfer(emitters[kSubEmitterDeath][1], "subEmitterDeath1");
    }
};
