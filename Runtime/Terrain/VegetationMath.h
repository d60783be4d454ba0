#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/PerlinNoise.h"
#include "Runtime/Math/WithW.h"
#include <algorithm>

/// Perlin noise that runs from about 0 to about 1.
inline float TerrainNoise(float x, float y) {
    constexpr float kLowest = -0.69f, kRange = 1.483f;
    return (PerlinNoise2D(x, y) - kLowest) / kRange;
}

/// Multiplies each channel, in integers. A factor of 255 leaves the value unchanged.
inline ColorRGBA32 ModulateColor(ColorRGBA32 color, ColorRGBA32 factor) {
    const auto channel = [](int value, int by) { return uint8_t(value * (by + 1) >> 8); };
    return {channel(color.r, factor.r), channel(color.g, factor.g), channel(color.b, factor.b),
            channel(color.a, factor.a)};
}

/// The smoothstep curve: 0 up to t = 0, and 1 from t = 1 on.
inline float EaseInAndOut(float t) {
    t = std::clamp(t, 0.f, 1.f);
    return t * t * (3 - 2 * t);
}
