#pragma once
#include "Runtime/Images/Codecs/ImageProvider.h"
#include <string_view>

/// Decodes a PNG file into an image in the format ARGB32. Returns false if the data isn't a PNG file, or is damaged.
/// The image may then be partly filled. Colours are converted if the file states an unusual gamma.
bool DecodePNG(std::span<const uint8_t> file, const ImageProvider& provideImage);

/// Returns the bytes of a PNG file, or none if the image has no pixels.
Vector<uint8_t, MemLabel::DynamicArray> EncodePNG(const ImageView& source);
bool EncodePNGToFile(const ImageView& source, std::string_view path);
