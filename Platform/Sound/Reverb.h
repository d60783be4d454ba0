#pragma once
#include "Platform/Sound/Basics.h"
#include <cstdint>

namespace SoundKit {
class System;

/// The acoustics of a room. Levels are in millibels, times in seconds. The mixer ignores the instance, the environment
/// and its diffusion, the low decay ratio, the modulation and the flags.
struct ReverbProperties {
    int32_t instance = 0, environment = -1;
    float environmentDiffusion = 1;
    int32_t room = kSilentLevel, roomHF = kSilentLevel, roomLF = 0;
    float decayTime = 1, decayHFRatio = 1, decayLFRatio = 1;
    int32_t reflections = -2602;
    float reflectionsDelay = 0.007f;
    int32_t reverb = 200;
    float reverbDelay = 0.011f;
    float modulationTime = 0.25f, modulationDepth = 0;
    float hfReference = 5000, lfReference = 250; // Hz
    float diffusion = 0, density = 0;            // percent
    uint32_t flags = 0x33F;
};

/// A sphere in which the listener hears a room: fully within the minimum distance, not at all beyond the maximum.
/// Overlapping zones blend into the system's one reverberator. Changes take effect with the next update.
class Reverb {
public:
    explicit Reverb(System& system);
    ~Reverb();
    Reverb(const Reverb&) = delete;

    Vector position;
    float minDistance = 0, maxDistance = 0;
    ReverbProperties properties;
    bool isActive = true;

private:
    System& m_System;
};
} // namespace SoundKit
