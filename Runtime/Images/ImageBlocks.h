#pragma once
#include "Runtime/Images/TextureFormat.h"

// Images of 4x4 blocks, moved without decoding them. Sizes are in pixels.

/// Puts an image into the top left corner of a larger one of the same format. The rest may be cleared.
void CopyCompressedImageBlocks(TextureFormat format, const uint8_t* source, int sourceWidth, int sourceHeight,
                               uint8_t* destination, int destinationWidth, int destinationHeight, bool clearRest);

/// Makes opaque DXT5 blocks, also into a wider image. Returns where the source ends.
const uint8_t* ConvertDXT1BlocksToDXT5(const uint8_t* source, int width, int height, uint8_t* destination,
                                       int destinationWidth);
