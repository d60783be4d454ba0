#pragma once
#include <cstddef>

// Emission, as the module that counts particles passes it to the code that starts them.

/// Carries a continuous rate from step to step.
struct EmissionAccumulator {
    float spacing = 0;   // time between two particles of the rate, as a fraction of the last step
    float remainder = 0; // fraction of a particle that is carried over to the next step
};

/// What one step emits. The particles of the rate come first, those of bursts after them.
struct EmissionCounts {
    size_t total = 0, fromRate = 0;
};

/// One step's emission in the closed form, which creates particles only after the last step, at the age of that time.
struct ParticleEmissionBatch {
    float time = 0;      // system time of the emission
    float age = 0;       // seconds since the emission
    float remainder = 0; // the accumulator's, after the emission
    float interval = 0;  // seconds between two particles of the rate
    EmissionCounts counts;
};
