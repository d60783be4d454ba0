#pragma once
#include "Runtime/Textures/Image.h"

class Texture2D;

/// Shows a PNG or JPEG file, which decides on the texture's size and format; mip maps follow if the texture had them.
/// Bytes that are neither make it a small question mark.
void LoadImageIntoTexture(Texture2D& texture, std::span<const uint8_t> file, bool markNonReadable = false);

/// For decoders: makes the texture that large and gives its pixels, none when it can't be.
ImageView FitTextureToFile(Texture2D& texture, uint32_t width, uint32_t height, TextureFormat format);
