#pragma once
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Math/Color.h"

/// Decodes a block of ETC2_RGB, ETC2_RGBA1 or ETC2_RGBA8 into 4x4 pixels, row after row.
void DecodeETC2Block(TextureFormat format, const uint8_t* block, ColorRGBA32* pixels);
