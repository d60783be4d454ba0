#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/Number.h"
#include <cmath>

namespace UlmarEngine {

/// Mathematics in floats. Whole numbers stay whole: Min(1, 2) is an int, Min(1, 2.5f) a float.
struct Mathf {
    static float Sin(float f) { return float(std::sin(double(f))); }
    static float Cos(float f) { return float(std::cos(double(f))); }
    static float Sqrt(float f) { return std::sqrt(f); }
    static float Pow(float f, float p) { return float(std::pow(double(f), double(p))); }
    static float Log(float f) { return float(std::log(double(f))); }
    static float Log(float f, float p); ///< logarithm to the base p

    static float Abs(float f) { return std::abs(f); }
    /// The lowest int has no positive counterpart, and is returned unchanged.
    static int32_t Abs(int32_t value) { return value < 0 ? int32_t(0u - uint32_t(value)) : value; }
    static float Sign(float f) { return f < 0 ? -1.0f : 1.0f; } ///< 1 for 0

    static float Min(float a, float b) { return a < b ? a : b; }
    static float Max(float a, float b) { return a > b ? a : b; }
    template <std::integral T> static T Min(T a, T b) { return a < b ? a : b; }
    template <std::integral T> static T Max(T a, T b) { return a > b ? a : b; }
    static float Min(const List<float>& values); ///< 0 for an empty list
    static float Max(const List<float>& values);

    static float Clamp(float value, float min, float max) { return value < min ? min : value > max ? max : value; }
    template <std::integral T> static T Clamp(T value, T min, T max) {
        return value < min ? min : value > max ? max : value;
    }
    static float Clamp01(float value) { return Clamp(value, 0, 1); }

    static float Ceil(float f) { return std::ceil(f); }
    static float Floor(float f) { return std::floor(f); }
    static float Round(float f) { return std::round(f); } ///< halves round away from 0
    static int32_t CeilToInt(float f) { return Saturated<int32_t>(Ceil(f)); }
    static int32_t FloorToInt(float f) { return Saturated<int32_t>(Floor(f)); }
    static int32_t RoundToInt(float f) { return Saturated<int32_t>(Round(f)); }

    static float Lerp(float from, float to, float t) { return (to - from) * Clamp01(t) + from; }
    static float InverseLerp(float from, float to, float value); ///< where value lies between the two, from 0 to 1
    static float MoveTowards(float current, float target, float maxDelta);
    /// A critically damped spring: moves current towards target without overshooting, in about smoothTime seconds.
    static float SmoothDamp(float current, float target, float& currentVelocity, float smoothTime, float maxSpeed,
                            float deltaTime);
    static float Repeat(float t, float length) { return t - Floor(t / length) * length; } ///< t wrapped into the length

    static bool Approximately(float a, float b);  ///< equal but for rounding errors
    static float GammaToLinearSpace(float value); ///< sRGB to linear light
};

} // namespace UlmarEngine
