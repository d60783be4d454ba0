#pragma once
#include "Runtime/Images/TextureFormat.h"

/// Decodes a PVRTC, ETC2 or DXT image into ColorRGBA32 pixels, with parallel jobs if it is large. The destination's
/// rows follow each other without gaps, and pixels outside of it are left out. Returns false, and writes nothing, for
/// other formats and for PVRTC images whose sides are no powers of two.
bool DecompressImage(TextureFormat format, int width, int height, const uint8_t* source, int destinationWidth,
                     int destinationHeight, void* destination);
