#pragma once
#include <concepts>
#include <limits>

/// Saturating conversion: cuts off the fraction, returns the nearest limit for values outside the integer's range, and
/// 0 for NaN. Every conversion of a float that may be out of range uses it.
template <std::integral Int = int, std::floating_point Float> constexpr Int FloatToInt(Float value) {
    constexpr Int lowest = std::numeric_limits<Int>::min(), highest = std::numeric_limits<Int>::max();
    constexpr Float end = Float(highest / 2 + 1) * 2; // highest + 1, which a float holds exactly
    if (value >= end) return highest;
    if (value > Float(lowest)) return Int(value);
    return value <= Float(lowest) ? lowest : 0;
}
