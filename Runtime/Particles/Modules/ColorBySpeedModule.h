#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"
#include "Runtime/Particles/Values/MinMaxGradient.h"

/// Tints the colour that a particle is drawn with, by its speed.
struct ColorBySpeedModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "ColorBySpeedModule";

    MinMaxGradient gradient;
    Vector2f range = {0, 1}; // the speeds at the gradient's start and end

    void Validate() { range.x = std::min(range.x, range.y - kNarrowestSpeedRange); }
    void Update(const ParticleStorage& particles, ColorRGBA32* colors, size_t first, size_t end) const;

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(gradient, "gradient");
        transfer.Transfer(range, "range");
    }
};
