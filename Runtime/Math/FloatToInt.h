#pragma once
#include <concepts>
#include <limits>

/// Every conversion of a float that may lie outside of the integer type goes through here: cuts off the fraction, gives
/// the nearest limit for what lies beyond it, and 0 for what is no number.
template <std::integral Int = int, std::floating_point Float> constexpr Int FloatToInt(Float value) {
    constexpr Int lowest = std::numeric_limits<Int>::min(), highest = std::numeric_limits<Int>::max();
    constexpr Float end = Float(highest / 2 + 1) * 2; // highest + 1, which a float holds exactly
    if (value >= end) return highest;
    if (value > Float(lowest)) return Int(value);
    return value <= Float(lowest) ? lowest : 0;
}
