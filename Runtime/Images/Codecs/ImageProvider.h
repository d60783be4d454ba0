#pragma once
#include "Runtime/Images/Image.h"
#include <functional>

/// Returns the pixels for a decoder to fill. It is called once the file's size is known, and rejects the file by
/// returning a view without pixels.
using ImageProvider = std::function<ImageView(uint32_t width, uint32_t height, TextureFormat format)>;
