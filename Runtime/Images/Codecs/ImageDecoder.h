#pragma once
#include "Runtime/Images/TextureFormat.h"

/// Decodes a PVRTC, ETC2 or DXT image into ColorRGBA32 pixels, with the help of all processors if it is large. The
/// destination's rows are as wide as it is; what doesn't fit is cut off. False, and nothing is written, for other
/// formats and for a PVRTC image whose sides are no powers of two.
bool DecompressImage(TextureFormat format, int width, int height, const uint8_t* source, int destinationWidth,
                     int destinationHeight, void* destination);
