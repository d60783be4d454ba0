#pragma once
#include "Runtime/Particles/Modules/AxisCurvesModule.h"
#include "Runtime/Particles/Values/ParticleRandom.h"

/// Accelerates particles over their life, in units per second squared.
struct ForceModule : AxisCurvesModule {
    static constexpr const char* kTypeName = "ForceModule";

    bool randomizePerFrame = false; // otherwise each particle keeps its random fractions for life

    void Update(const ParticleSystemSettings& settings, const ParticleSystemState& state, ParticleStorage& particles,
                size_t first, size_t end, float dt);
    /// The closed form: adds all the velocity and movement that the force has caused since birth.
    void Integrate(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                   ParticleStorage& particles) const;
    /// The box of all offsets that the force can cause, in local space.
    MinMaxAABB GetBounds(const ParticleSystemState& state, float maxLifetime) const;

    template <class Kind> void Transfer(Kind& transfer) {
        AxisCurvesModule::Transfer(transfer);
        transfer.Transfer(inWorldSpace, "inWorldSpace");
        transfer.Transfer(randomizePerFrame, "randomizePerFrame");
        transfer.Align();
    }

private:
    Rand m_Random{0}; // not affected by the system's seed
};
