#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"

/// Lets wind zones push particles: a directional one everywhere, a spherical one towards its centre.
struct ExternalForcesModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "ExternalForcesModule";

    float multiplier = 1;

    // Called on the main thread, before and after an update
    static void PrepareWindZones(ParticleSystemState& state);
    static void ReleaseWindZones(ParticleSystemState& state);

    void Update(const ParticleSystemSettings& settings, const ParticleSystemState& state, ParticleStorage& particles,
                size_t first, size_t end, float dt) const;

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(multiplier, "multiplier");
    }
};
