#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"

/// Spins particles over their life.
struct RotationModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "RotationModule";

    MinMaxCurve curve; // radians per second

    void Update(ParticleStorage& particles, size_t first, size_t end) const;
    void Integrate(ParticleStorage& particles) const; // the closed form: adds the whole rotation since birth

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(curve, "curve");
    }
};
