#pragma once
#include "Runtime/Math/Geometry/Rect.h"

class GfxDevice;

/// Confines an additive light pass to the light's screen rectangle, which is given in fractions of the viewport.
/// originIncluded: the target is only as large as the viewport, so the viewport's position does not count.
void SetLightScissorRect(const Rectf& lightRect, const Rectf& viewport, bool originIncluded, GfxDevice& device);
void SetScissorRectOrDisable(bool enable, const RectInt& pixelRect, GfxDevice& device);
