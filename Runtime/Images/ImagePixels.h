#pragma once
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Color.h"
#include <span>

// Reads and writes single pixels of a stored image for scripts. Its rows follow each other without gaps, and the first
// pixel is (0, 0). Coordinates outside of the image are clamped to its edge, or else wrap around. Unsupported formats
// are reported, and read as white.

ColorRGBA32 GetImagePixel(const uint8_t* pixels, int width, int height, TextureFormat format, bool clamp, int x, int y);

/// (0, 0) samples exactly the first pixel, and 1 is one pixel beyond the last: there is no offset by half a pixel.
ColorRGBAf GetImagePixelBilinear(const uint8_t* pixels, int width, int height, TextureFormat format, bool clamp,
                                 float u, float v);

void SetImagePixel(const ImageView& image, int x, int y, bool clamp, const ColorRGBAf& color);

/// Copy a rectangle of pixels, row after row. They report why they fail, and then return false and change nothing.
bool GetImagePixelBlock(const uint8_t* pixels, int width, int height, TextureFormat format, int x, int y,
                        int blockWidth, int blockHeight, ColorRGBAf* colors);
bool SetImagePixelBlock(uint8_t* pixels, int width, int height, TextureFormat format, int x, int y, int blockWidth,
                        int blockHeight, std::span<const ColorRGBAf> colors);
