#include "Runtime/Camera/Lighting/LightScissor.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/GfxDevice/GfxDevice.h"

void SetLightScissorRect(const Rectf& lightRect, const Rectf& viewport, bool originIncluded, GfxDevice& device) {
    Rectf pixels = {lightRect.x * viewport.width, lightRect.y * viewport.height, lightRect.width * viewport.width,
                    lightRect.height * viewport.height};
    if (!originIncluded) {
        pixels.x += viewport.x;
        pixels.y += viewport.y;
    }
    device.SetScissorRect(FlipRectYForCurrentTarget(device, RoundRectToPixels(pixels)));
}

void SetScissorRectOrDisable(bool enable, const RectInt& pixelRect, GfxDevice& device) {
    if (enable)
        device.SetScissorRect(pixelRect);
    else
        device.DisableScissor();
}
