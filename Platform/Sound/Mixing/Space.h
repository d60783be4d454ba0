#pragma once
#include "Platform/Sound/Basics.h"
#include "Platform/Sound/Effects/Effect.h"

// How places and speeds become gains and pitch. World space is left-handed, in metres and seconds. Numbers that make
// no sense give silence or no shift, never NaN.

namespace SoundKit {
class Reverb;

struct Listener {
    Vector position, velocity;
    Vector forward = {0, 0, 1}, up = {0, 1, 0};
};

struct Emitter {
    Vector position, velocity;
    float minDistance = 1, maxDistance = 10000;
    Vector coneOrientation = {0, 0, 1};
    float coneInsideAngle = 360, coneOutsideAngle = 360, coneOutsideVolume = 1;
    float spread = 0;   // degrees: 0 is a point, 180 all around, 360 a point on the opposite side
    float panLevel = 1; // 0 is heard as a 2D sound, 1 wholly from its place
    float dopplerLevel = 1;
};

/// Gains from each channel of a sound to each speaker. A mono sound uses the first two.
struct PanGains {
    float leftToLeft = 0, leftToRight = 0, rightToLeft = 0, rightToRight = 0;

    bool operator==(const PanGains&) const = default;
    PanGains operator*(float f) const { return {leftToLeft * f, leftToRight * f, rightToLeft * f, rightToRight * f}; }
    PanGains operator+(const PanGains& b) const {
        return {leftToLeft + b.leftToLeft, leftToRight + b.leftToRight, rightToLeft + b.rightToLeft,
                rightToRight + b.rightToRight};
    }
    PanGains operator-(const PanGains& b) const { return *this + b * -1; }
};

float GetDistance(const Vector& a, const Vector& b);
PanGains Pan2D(int channels, float pan); // constant power for mono, balance for stereo
PanGains Pan3D(int channels, const Emitter& emitter, const Listener& listener); // applies the cone, not the rolloff
float GetInverseRolloff(const Emitter& emitter, float distance, float rolloffScale);
float GetDopplerShift(const Emitter& emitter, const Listener& listener, float dopplerScale); // returns a pitch factor

/// Blends the reverb zones around the listener into one room. Returns the send level, from 0 to 1; at 0, the room isn't
/// written.
float BlendReverbs(std::span<Reverb* const> reverbs, const Vector& listener, EffectValues& room);
} // namespace SoundKit
