#pragma once
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Math/Color.h"
#include <vector>

/// Packs an opaque image for the device, in DXT1 or ETC_RGB4. The sides are equal, and a power of two from
/// 8. Quick and plain: each block goes from its darkest colour to its brightest.
std::vector<uint8_t> PackBlocks(const std::vector<ColorRGBA32>& pixels, int size, TextureFormat format);
