#pragma once
#include "Runtime/Math/Color.h"

namespace GraphicsHelper {
/// Clears the viewport of the current target, by ClearFlags: with a quad where the device would clear more than that.
void Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil);
void ClearWithQuad(uint32_t clearFlags, const ColorRGBAf& color); // depth and stencil values are the shader's
} // namespace GraphicsHelper
