#pragma once
#include "Runtime/Particles/Modules/AxisCurvesModule.h"

/// Adds a velocity over a particle's life, which moves it but never becomes its own.
struct VelocityModule : AxisCurvesModule {
    static constexpr const char* kTypeName = "VelocityModule";

    void Update(const ParticleSystemSettings& settings, const ParticleSystemState& state, ParticleStorage& particles,
                size_t first, size_t end) const;
    /// The closed form: all the movement since birth.
    void UpdateProcedural(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                          ParticleStorage& particles) const;
    /// How far it can move a particle, in local space.
    MinMaxAABB CalculateProceduralBounds(const ParticleSystemState& state, float maxLifetime) const;

    template <class Kind> void Transfer(Kind& transfer) {
        AxisCurvesModule::Transfer(transfer);
        transfer.Transfer(inWorldSpace, "inWorldSpace");
        transfer.Align();
    }
};
