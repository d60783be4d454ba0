#pragma once
#include <algorithm>
#include <bit>
#include <cstdint>

// 16-bit floats for pixels. Conversions round to nearest, with ties away from zero. For vertices, HalfConverter
// truncates.

constexpr float HalfToFloat(uint16_t half) {
    uint32_t rest = half & 0x7FFF;
    // The multiplication corrects the exponent's bias, and also handles denormal numbers.
    float value = std::bit_cast<float>(rest << 13) * 0x1p112f;
    if (rest >= 0x7C00) value = std::bit_cast<float>(rest << 13 | 0x7F800000); // infinity or NaN
    return half & 0x8000 ? -value : value;
}

constexpr uint16_t FloatToHalf(float value) {
    uint32_t bits = std::bit_cast<uint32_t>(value), sign = bits >> 16 & 0x8000, rest = bits & 0x7FFFFFFF, half;
    if (rest > 0x7F800000) {
        half = 0x7E00;               // NaN
    } else if (rest >= 0x38800000) { // a normal number, or infinity if it is too large
        half = std::min((rest - 0x38000000 + 0x1000) >> 13, 0x7C00u);
    } else { // a denormal number or 0
        uint32_t fraction = (rest & 0x7FFFFF) | 0x800000, shift = std::min(125 - (rest >> 23), 31u);
        half = ((fraction >> shift) + 1) >> 1;
    }
    return uint16_t(sign | half);
}
