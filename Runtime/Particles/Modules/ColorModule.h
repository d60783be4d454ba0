#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"
#include "Runtime/Particles/Values/MinMaxGradient.h"

/// Tints the colour that a particle is drawn with, over its life.
struct ColorModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "ColorModule";

    MinMaxGradient gradient;

    void Update(const ParticleStorage& particles, ColorRGBA32* colors, size_t first, size_t end) const;

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(gradient, "gradient");
    }
};
