#pragma once
#include <algorithm>
#include <cmath>

// The limits for the stored numbers of 2D components.
constexpr float kSmallestSetting2D = 0.0001f; // for numbers that must not be 0
constexpr float kLargestSetting2D = 1000000;

/// A NaN, which would spread from body to body, becomes the fallback.
inline void ClampSetting2D(float& value, float lowest, float highest, float fallback) {
    value = std::isnan(value) ? fallback : std::clamp(value, lowest, highest);
}

/// For a joint's angles, speeds and translations. A NaN stays, and the joint is then not built.
inline void ClampJointValue2D(float& value, float lowest = -kLargestSetting2D, float highest = kLargestSetting2D) {
    value = std::clamp(value, lowest, highest);
}
