#pragma once
#include <cstddef>

// The records by which emission is handed from the module that counts to the code that starts particles.

/// Carries a continuous rate from step to step.
struct EmissionAccumulator {
    float spacing = 0;   // between two particles of the rate, as a fraction of the last step
    float remainder = 0; // of a particle, still to be emitted
};

/// What one step emits. The particles of the rate come first, those of bursts after them.
struct EmissionCounts {
    size_t total = 0, fromRate = 0;
};

/// One step's emission on the closed-form path: its particles are made only at the end, at the age they have by then.
struct ParticleEmissionBatch {
    float time = 0; // the system's, at the emission
    float age = 0;  // seconds since
    float remainder = 0;
    float interval = 0; // seconds between two particles of the rate
    EmissionCounts counts;
};
