#pragma once
#include "Runtime/Particles/Modules/AxisCurvesModule.h"

/// Limits a particle's total velocity over its life: its length, or each axis by that axis's curve.
struct ClampVelocityModule : AxisCurvesModule {
    static constexpr const char* kTypeName = "ClampVelocityModule";

    MinMaxCurve magnitude;
    bool separateAxis = false;
    float dampen = 1; // fraction of the excess speed that each step removes, whatever its duration

    void Validate();
    void Update(const ParticleSystemSettings& settings, const ParticleSystemState& state, ParticleStorage& particles,
                size_t first, size_t end) const;

    template <class Kind> void Transfer(Kind& transfer) {
        AxisCurvesModule::Transfer(transfer);
        transfer.Transfer(magnitude, "magnitude");
        transfer.Transfer(separateAxis, "separateAxis");
        transfer.Transfer(inWorldSpace, "inWorldSpace");
        transfer.Align();
        transfer.Transfer(dampen, "dampen");
    }

private:
    float SoftLimit(float speed, float limit) const {
        return limit < speed ? MixByFraction(speed, limit, dampen) : speed;
    }
};
