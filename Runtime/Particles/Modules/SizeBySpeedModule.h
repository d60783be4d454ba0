#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"

/// Scales the size that a particle is drawn with, by its speed. Negative values hide it.
struct SizeBySpeedModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "SizeBySpeedModule";

    MinMaxCurve curve;
    Vector2f range = {0, 1}; // the speeds at the curve's start and end

    void Validate() { range.x = std::min(range.x, range.y - kNarrowestSpeedRange); }
    void Update(const ParticleStorage& particles, float* sizes, size_t first, size_t end) const;

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(curve, "curve");
        transfer.Transfer(range, "range");
    }
};
