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
constexpr ColorRGBA32 TintPackedColor(ColorRGBA32 color, ColorRGBA32 tint) {
    const auto multiply = [](uint8_t a, uint8_t b) { return uint8_t(a * (b + 1) >> 8); };
    return {multiply(color.r, tint.r), multiply(color.g, tint.g), multiply(color.b, tint.b), multiply(color.a, tint.a)};
}
