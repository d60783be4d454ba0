#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"

/// Spins particles by their speed.
struct RotationBySpeedModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "RotationBySpeedModule";

    MinMaxCurve curve;       // radians per second
    Vector2f range = {0, 1}; // the speeds at the curve's start and end

    void Validate() { range.y = std::max(range.y, range.x + kNarrowestSpeedRange); }
    void Update(ParticleStorage& particles, size_t first, size_t end) const;

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(curve, "curve");
        transfer.Transfer(range, "range");
    }
};
