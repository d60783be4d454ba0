#pragma once
#include "Runtime/Particles/Modules/AxisCurvesModule.h"
#include "Runtime/Particles/Values/ParticleRandom.h"

/// Accelerates particles over their life, in units per second squared.
struct ForceModule : AxisCurvesModule {
    static constexpr const char* kTypeName = "ForceModule";

    bool randomizePerFrame = false; // else each particle keeps its random fractions

    void Update(const ParticleSystemSettings& settings, const ParticleSystemState& state, ParticleStorage& particles,
                size_t first, size_t end, float dt);
    /// The closed form: all the speed and way gained since birth.
    void Integrate(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                   ParticleStorage& particles) const;
    /// How far it can move a particle, in local space.
    MinMaxAABB GetBounds(const ParticleSystemState& state, float maxLifetime) const;

    template <class Kind> void Transfer(Kind& transfer) {
        AxisCurvesModule::Transfer(transfer);
        transfer.Transfer(inWorldSpace, "inWorldSpace");
        transfer.Transfer(randomizePerFrame, "randomizePerFrame");
        transfer.Align();
    }

private:
    Rand m_Random{0}; // never seeded again
};
