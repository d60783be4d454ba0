#pragma once
#include "Runtime/Images/Blit/PixelBlit.h"

/// The part of Blit for images of which at least one has halves or floats. Only images of four floats can be scaled:
/// what else is asked for is reported and changes nothing.
void BlitFloat(const BlitSurface& destination, const BlitSurface& source, bool scale);
