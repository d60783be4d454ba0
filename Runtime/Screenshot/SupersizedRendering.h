#pragma once
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Geometry/Rect.h"

/// Draws the scene factor x factor times and weaves the results into one image, which is so many times as wide and high
/// as the part of the window; without pixels when there is no memory for that. Cameras and textures are then as they
/// were before.
ImageBuffer RenderSupersized(const RectInt& part, int factor);
