#pragma once
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Math/Color.h"

constexpr bool IsDXTFormat(TextureFormat format) { return format >= DXT1 && format <= DXT5; }

/// Widens each channel by repeating its high bits, so that white stays white. PixelConverter fills with zeros instead.
constexpr ColorRGBA32 ExpandRGB565(uint32_t color) {
    uint32_t r = color >> 11 & 31, g = color >> 5 & 63, b = color & 31;
    return {uint8_t(r << 3 | r >> 2), uint8_t(g << 2 | g >> 4), uint8_t(b << 3 | b >> 2), 255};
}

/// Decodes a block of DXT1, DXT3 or DXT5 into 4x4 pixels, row after row.
void DecodeDXTBlock(TextureFormat format, const uint8_t* block, ColorRGBA32* pixels);
