#pragma once
#include "Runtime/Images/Image.h"

class Texture2D;

/// Shows a PNG or JPEG file, which decides on the texture's size and format; mip maps follow if the texture had them.
/// Bytes that are neither make it a small question mark.
void LoadImageIntoTexture(Texture2D& texture, std::span<const uint8_t> file, bool markNonReadable = false);

/// One format only, and without the upload. False when the file isn't whole: the texture may then hold a part of it.
bool DecodePNGIntoTexture(Texture2D& texture, std::span<const uint8_t> file);
bool DecodeJPEGIntoTexture(Texture2D& texture, std::span<const uint8_t> file);
