#pragma once
#include "Runtime/Math/Rect.h"
#include "Runtime/Textures/Image.h"

/// Draws the scene factor x factor times and weaves the results into one image, which is so many times as wide and high
/// as the part of the window. Cameras and textures are then as they were before.
ImageBuffer RenderSupersized(const RectInt& part, int factor);
