#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Sprites/Outline/BitGrid.h"

/// The (width + 1) x (height + 1) corners of an image's pixels. Those are set that touch a pixel with more alpha than
/// the tolerance, or one within a Manhattan distance of `extrude` (below 255) from such a pixel.
BitGrid BuildCornerGrid(std::span<const ColorRGBA32> pixels, int width, int height, uint32_t alphaTolerance,
                        uint32_t extrude);
