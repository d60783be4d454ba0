#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Shader.h"

static RectInt GetWholeTarget(GfxDevice& device) {
    if (device.GetActiveTargetWidth()) return {0, 0, device.GetActiveTargetWidth(), device.GetActiveTargetHeight()};
    const RenderSurfaceHandle surface = device.GetActiveRenderColorSurface(0);
    return surface ? RectInt{0, 0, surface->width, surface->height} : RectInt{};
}

/// The device's own clear is much cheaper than a quad, above all on tile-based GPUs.
static bool DeviceClearFitsViewport(GfxDevice& device) {
    const RectInt viewport = device.GetViewport();
    const bool obeysScissor = device.GetRenderer() != kGfxRendererMetal;
    return !gGraphicsCaps.clearsWholeTarget || viewport == GetWholeTarget(device) ||
           (obeysScissor && device.IsScissorEnabled() && viewport == device.GetScissorRect());
}

void GraphicsHelper::Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) {
    GfxDevice& device = GetGfxDevice();
    if (DeviceClearFitsViewport(device))
        device.Clear(clearFlags, color, depth, stencil);
    else
        ClearWithQuad(clearFlags, color);
}

void GraphicsHelper::ClearWithQuad(uint32_t clearFlags, const ColorRGBAf& color) {
    constexpr int kPassCount = kClearAll + 1; // pass i clears the buffers of flag value i
    Shader* shader = Shader::GetClearShader();
    const ShadeWork::RuntimeShader* runtime = shader ? shader->GetRuntimeShader() : nullptr;
    if (!runtime || runtime->GetActiveSubShader().passCount != kPassCount) return;
    if (!shader->SetPass(runtime->activeSubShader, int(clearFlags & kClearAll), 0, *runtime->defaultProperties)) return;

    GfxDevice& device = GetGfxDevice();
    const bool wasWireframe = device.GetWireframe();
    const DeviceMVPMatricesState matrices;
    device.SetWireframe(false);
    LoadFullScreenOrthoMatrix(device);
    device.ImmediateBegin(kPrimitiveQuads);
    device.ImmediateColor(color.r, color.g, color.b, color.a);
    for (const Vector2f& corner : kUnitQuadCorners) device.ImmediateVertex(corner.x, corner.y, -kScreenSpaceFar);
    device.ImmediateEnd();
    device.SetWireframe(wasWireframe);
}
