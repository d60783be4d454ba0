#pragma once
#include "Runtime/Images/Blit/PixelBlit.h"

/// Implements Blit where at least one image has half or float components. Only images with four floats per pixel can be
/// scaled: scaling between others is reported, and changes nothing.
void BlitFloat(const BlitSurface& destination, const BlitSurface& source, bool scale);
