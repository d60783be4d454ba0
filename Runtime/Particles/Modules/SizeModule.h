#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"

/// Scales the size that a particle is drawn with, over its life. Negative values hide it.
struct SizeModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "SizeModule";

    MinMaxCurve curve;

    void Update(const ParticleStorage& particles, float* sizes, size_t first, size_t end) const;

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(curve, "curve");
    }
};
