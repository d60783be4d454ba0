#pragma once
#include "Runtime/Particles/Modules/AxisCurvesModule.h"

/// Moves particles with a velocity over their life, which isn't added to their own velocity.
struct VelocityModule : AxisCurvesModule {
    static constexpr const char* kTypeName = "VelocityModule";

    void Update(const ParticleSystemSettings& settings, const ParticleSystemState& state, ParticleStorage& particles,
                size_t first, size_t end) const;
    /// The closed form: adds the whole movement since birth.
    void UpdateProcedural(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                          ParticleStorage& particles) const;
    /// The box of all offsets that the velocity can cause, in local space.
    MinMaxAABB CalculateProceduralBounds(const ParticleSystemState& state, float maxLifetime) const;

    template <class Kind> void Transfer(Kind& transfer) {
        AxisCurvesModule::Transfer(transfer);
        transfer.Transfer(inWorldSpace, "inWorldSpace");
        transfer.Align();
    }
};
