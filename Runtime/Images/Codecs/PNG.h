#pragma once
#include "Runtime/Images/Codecs/ImageProvider.h"
#include <string_view>

/// Decodes a PNG file into an image in the format ARGB32. Returns false if the data isn't a PNG file, or is damaged.
/// The image may then be partly filled. The colours of a file that states its gamma are converted for a screen of the
/// given one.
bool DecodePNG(std::span<const uint8_t> file, const ImageProvider& provideImage, double screenGamma);

/// Returns the bytes of a PNG file, or none if the image has no pixels.
Vector<uint8_t, MemLabel::DynamicArray> EncodePNG(const ImageView& source);
bool EncodePNGToFile(const ImageView& source, std::string_view path);
