#pragma once
#include <cstdint>

/// What a legacy state's time does at the ends of its clip.
enum class AnimationWrapMode : int32_t {
    Default = 0, // in a clip, the component's mode; in a state, like Once but without clamping
    Once = 1,    // ends in its last pose
    Loop = 2,
    PingPong = 4,
    ClampForever = 8 // holds its last pose, and still counts as playing
};

struct TimeRange {
    float start = 0, end = 0; // in seconds
    float GetLength() const { return end - start; }
};
