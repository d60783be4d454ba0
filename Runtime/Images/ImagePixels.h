#pragma once
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Color.h"
#include <span>

// How scripts read and write single pixels of a stored image, whose rows follow each other without gaps. The first
// pixel is (0, 0). Pixels outside are those at the edge, or those of the repeated image. What a format can't do is
// reported; reading then gives white.

ColorRGBA32 GetImagePixel(const uint8_t* pixels, int width, int height, TextureFormat format, bool clamp, int x, int y);

/// (0, 0) is exactly the first pixel, and 1 lies one pixel beyond the last one.
ColorRGBAf GetImagePixelBilinear(const uint8_t* pixels, int width, int height, TextureFormat format, bool clamp,
                                 float u, float v);

void SetImagePixel(const ImageView& image, int x, int y, bool clamp, const ColorRGBAf& color);

/// A part of the image, row after row. False when nothing was done.
bool GetImagePixelBlock(const uint8_t* pixels, int width, int height, TextureFormat format, int x, int y,
                        int blockWidth, int blockHeight, ColorRGBAf* colors);
bool SetImagePixelBlock(uint8_t* pixels, int width, int height, TextureFormat format, int x, int y, int blockWidth,
                        int blockHeight, std::span<const ColorRGBAf> colors);
