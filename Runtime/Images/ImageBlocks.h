#pragma once
#include "Runtime/Images/TextureFormat.h"

// Copies images with blocks of 4x4 pixels without decoding them. Sizes are in pixels.

/// Copies an image to the top left corner of another of the same format. clearRest fills the rest with zeros.
void CopyCompressedImageBlocks(TextureFormat format, const uint8_t* source, int sourceWidth, int sourceHeight,
                               uint8_t* destination, int destinationWidth, int destinationHeight, bool clearRest);

/// Writes opaque DXT5 blocks to an image that may be wider. Returns the end of the source.
const uint8_t* ConvertDXT1BlocksToDXT5(const uint8_t* source, int width, int height, uint8_t* destination,
                                       int destinationWidth);
