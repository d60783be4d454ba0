#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Sprites/Outline/BitGrid.h"

/// The (width + 1) x (height + 1) corners of an image's pixels. A corner is set if it touches a solid pixel, which has
/// more alpha than the tolerance, or a pixel within the Manhattan distance `extrude` of a solid one.
BitGrid BuildCornerGrid(std::span<const ColorRGBA32> pixels, int width, int height, uint32_t alphaTolerance,
                        uint32_t extrude);
