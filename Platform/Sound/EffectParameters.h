#pragma once

namespace SoundKit {
enum class DSPType { LowPass = 3, HighPass = 5, Echo = 6, Distortion = 8, Chorus = 12, Reverb = 17, None = 0x10000 };

// The parameters of the built-in units, by index. All are 0 until they are set; a value outside its range counts as the
// nearest end. Mixes are gains from 0 to 1, levels are in millibels.

enum PassParameter { kPassCutoff /* Hz */, kPassResonance /* the gain at the cutoff, 1 to 10 */ };
enum EchoParameter { kEchoDelay /* ms */, kEchoDecayRatio, kEchoDryMix = 3, kEchoWetMix };
enum DistortionParameter { kDistortionLevel /* 0 to 1 */ };
enum ChorusParameter {
    kChorusDryMix,
    kChorusWetMix1,
    kChorusWetMix2,
    kChorusWetMix3,
    kChorusDelay, // ms
    kChorusRate,  // Hz
    kChorusDepth  // how much of the delay is swept, 0 to 1
};
enum ReverbParameter {
    kReverbDryLevel,
    kReverbRoom, // the level of all but the dry sound
    kReverbRoomHF,
    kReverbDecayTime, // seconds for 60 dB
    kReverbDecayHFRatio,
    kReverbReflectionsLevel,
    kReverbReflectionsDelay, // seconds after the dry sound
    kReverbLevel,
    kReverbDelay,     // seconds after the reflections
    kReverbDiffusion, // percent
    kReverbDensity,   // percent
    kReverbHFReference,
    kReverbRoomLF,
    kReverbLFReference
};
constexpr int kMaxEffectParameters = kReverbLFReference + 1; // no unit has more than the reverb
} // namespace SoundKit
