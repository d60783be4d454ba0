#pragma once
#include "Runtime/Images/Image.h"

class Texture2D;

/// Decodes a PNG or JPEG file into the texture, which takes on the file's size and format, and uploads it. A texture
/// with mip maps gets new ones. Bytes that can't be decoded leave a picture of a question mark, and it returns false.
bool LoadImageIntoTexture(Texture2D& texture, std::span<const uint8_t> file, bool markNonReadable = false);

// Decode one format, without uploading. Return false for a damaged file; the texture may then hold a part of it.
bool DecodePNGIntoTexture(Texture2D& texture, std::span<const uint8_t> file, double screenGamma = 2.0);
bool DecodeJPEGIntoTexture(Texture2D& texture, std::span<const uint8_t> file);
