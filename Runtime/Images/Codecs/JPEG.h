#pragma once
#include "Runtime/Images/Codecs/ImageProvider.h"

/// Decodes a JPEG file into an image in the format RGB24. Returns false if the data isn't a JPEG file, or has other
/// colours than grey and RGB. If the file is cut off, the missing part of the image becomes grey.
bool DecodeJPEG(std::span<const uint8_t> file, const ImageProvider& provideImage);

/// Returns the bytes of a JPEG file, or none on failure. The quality is from 0 to 100.
Vector<uint8_t, MemLabel::DynamicArray> EncodeJPEG(const ImageView& source, int quality);
