#pragma once
#include "Runtime/Images/Codecs/ImageProvider.h"
#include <string_view>

/// Decodes an image in the format ARGB32. False when the file isn't whole: the image may then hold a
/// part of it.
bool DecodePNG(std::span<const uint8_t> file, const ImageProvider& provideImage);

/// The bytes of a file, none when the image has no pixels.
Vector<uint8_t, MemLabel::DynamicArray> EncodePNG(const ImageView& source);
bool EncodePNGToFile(const ImageView& source, std::string_view path);
