#pragma once
#include "Runtime/Images/Codecs/ImageProvider.h"

/// Decodes an image in the format RGB24. False for what is no JPEG file, or one in other colours than grey
/// and RGB. What is missing at a file's end becomes grey.
bool DecodeJPEG(std::span<const uint8_t> file, const ImageProvider& provideImage);

/// The bytes of a file, none when it can't be made. The quality goes from 0 to 100.
Vector<uint8_t, MemLabel::DynamicArray> EncodeJPEG(const ImageView& source, int quality);
