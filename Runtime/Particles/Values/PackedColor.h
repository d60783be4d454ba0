#pragma once
#include "Runtime/Math/Color.h"
#include <bit>

// Colour arithmetic on whole bytes, for the loops over particles.

constexpr ColorRGBA32 kOpaqueWhite32{255, 255, 255, 255};

/// `from` at factor 0 and `to` at 256. Two channels share each multiplication.
constexpr ColorRGBA32 BlendPackedColors(ColorRGBA32 from, ColorRGBA32 to, uint32_t factor) {
    constexpr uint32_t kLanes = 0x00FF00FF;
    const auto a = std::bit_cast<uint32_t>(from), b = std::bit_cast<uint32_t>(to);
    const uint32_t redBlue = (a & kLanes) + (((b & kLanes) - (a & kLanes)) * factor >> 8);
    const uint32_t greenAlpha = (a & ~kLanes) + ((b >> 8 & kLanes) - (a >> 8 & kLanes)) * factor;
    return std::bit_cast<ColorRGBA32>((redBlue & kLanes) | (greenAlpha & ~kLanes));
}

/// A white tint changes nothing.
inline ColorRGBA32 TintPackedColor(ColorRGBA32 color, ColorRGBA32 tint) {
    using Bytes = uint8_t __attribute__((vector_size(4)));
    using Words = uint16_t __attribute__((vector_size(8)));
    const auto widen = [](ColorRGBA32 c) { return __builtin_convertvector(std::bit_cast<Bytes>(c), Words); };
    return std::bit_cast<ColorRGBA32>(__builtin_convertvector(widen(color) * (widen(tint) + 1) >> 8, Bytes));
}
