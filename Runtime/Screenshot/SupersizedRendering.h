#pragma once
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Geometry/Rect.h"

/// Draws the scene factor x factor times and interleaves the results into one image, `factor` times as wide and as high
/// as the part of the window. The image has no pixels when memory is short. Cameras and textures are restored.
ImageBuffer RenderSupersized(const RectInt& part, int factor);
