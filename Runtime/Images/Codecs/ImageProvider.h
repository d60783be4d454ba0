#pragma once
#include "Runtime/Images/Image.h"
#include <functional>

/// Gives a decoder the pixels to fill, once a file has stated its size. A view without pixels refuses the file.
using ImageProvider = std::function<ImageView(uint32_t width, uint32_t height, TextureFormat format)>;
