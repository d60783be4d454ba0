#pragma once
#include <cstdint>

/// What a legacy state's time does at the ends of its clip.
enum class AnimationWrapMode : int32_t {
    Default = 0, // of a clip: what the component says; of a state: stops as Once does, but is not clamped
    Once = 1,
    Loop = 2,
    PingPong = 4,
    ClampForever = 8
};

struct TimeRange {
    float start = 0, end = 0; // in seconds
    float GetLength() const { return end - start; }
};

/// Folds a time into the range. Other modes than the four that say how leave it as it is.
float WrapTime(TimeRange range, AnimationWrapMode mode, float time);
