#pragma once
#include "Runtime/Particles/Values/MinMaxCurve.h"

struct ParticleStorage;
struct ParticleSystemSettings;
struct ParticleSystemState;

/// Base of the sixteen modules. A module is its stored fields and a few loops over the particles [first, end). Those
/// run in the system's job, or on the main thread while no job does. Validate brings stored values into their ranges.
struct ParticleSystemModule {
    bool enabled = false;

    void Validate() {}

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(enabled, "enabled");
        transfer.Align();
    }
};
