#pragma once
#include <cmath>

namespace SoundKit {
/// The mixer works on interleaved stereo floats. A frame is one sample of each side.
constexpr int kMixRate = 48000, kMixChannels = 2;
constexpr int kMaxChannels = 100;
constexpr int kDefaultPriority = 128;
constexpr int kSilentLevel = -10000; // in millibels

struct Vector {
    float x = 0, y = 0, z = 0;
};

/// Like std::clamp, but NaN becomes the lower bound.
constexpr float Limit(float value, float low, float high) { return value > low ? (value < high ? value : high) : low; }

/// Bounds a sample that comes from a file or a script: a single NaN would stay in a recursive filter for ever.
inline float TameSample(float sample) {
    constexpr float kLoudest = 64;
    return std::isnan(sample) ? 0 : Limit(sample, -kLoudest, kLoudest);
}

inline float MillibelsToGain(float level) { return level > kSilentLevel ? std::pow(10.0f, level / 2000) : 0; }
inline float GainToMillibels(float gain) { return gain > 0 ? 2000 * std::log10(gain) : kSilentLevel; }
} // namespace SoundKit
