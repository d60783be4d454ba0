#pragma once
#include "Runtime/Textures/Image.h"
#include <string_view>

class Texture2D;

/// Fills a texture with an image in the format ARGB32. False when the file isn't whole: the texture may then hold a
/// part of it.
bool DecodePNGIntoTexture(Texture2D& texture, std::span<const uint8_t> file);

/// The bytes of a file, none when the image has no pixels.
Vector<uint8_t, MemLabel::DynamicArray> EncodePNG(const ImageView& source);
bool EncodePNGToFile(const ImageView& source, std::string_view path);
