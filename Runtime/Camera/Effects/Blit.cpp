#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/ImageFilters.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderTexture.h"

static constinit BuiltinMaterial s_BlitCopy("Hidden/BlitCopy");
static constinit StaticPropertyName s_MainTex("_MainTex");

void Blit(Texture* source, RenderTexture* destination) {
    if (Material* material = s_BlitCopy.Get()) BlitWithMaterial(source, destination, *material, kAllPasses, true);
}

void SetRenderTargetForBlit(RenderTexture* target, uint32_t flags) {
    const TargetSurfaces surfaces = GetSurfacesForBlit(target);
    if (target && !target->IsCreated()) target = nullptr;
    RenderTexture::SetActiveTargets({&surfaces.color, 1}, surfaces.depth, {&target, 1}, 0, -1, flags);
    RenderTexture::ApplySRGBWrite(target);
    if (IsSharedWithOtherCameras(target)) {
        GfxDevice& device = GetGfxDevice();
        device.SetViewport(FlipRectYForCurrentTarget(device, GetRenderManager().GetCurrentViewport()));
    }
}

static void DrawPasses(Texture* source, Material& material, int firstPass, int endPass) {
    bool flip = false;
    float uMax = 1, vMax = 1;
    if (source) {
        if (material.HasProperty(s_MainTex)) material.SetTexture(s_MainTex, source);
        flip = source->GetTexelSize().y < 0;
        if (source->GetUsageMode() == Texture::kPaddedUsage) {
            uMax = float(source->GetDataWidth()) / float(source->GetGLWidth());
            vMax = float(source->GetDataHeight()) / float(source->GetGLHeight());
        }
    }
    GfxDevice& device = GetGfxDevice();
    const DeviceMVPMatricesState matrices;
    LoadFullScreenOrthoMatrix(device);
    device.SetNormalizationBackface(kNormalsKeep, false); // the last object may have left its faces mirrored
    for (int pass = firstPass; pass < endPass; ++pass)
        if (material.SetPass(pass)) DrawFullScreenQuad(device, flip, uMax, vMax);
}

void BlitWithMaterial(Texture* source, RenderTexture* destination, Material& material, int pass, bool setRenderTarget) {
    GfxDevice& device = GetGfxDevice();
    const bool needsFrame = !device.IsInsideFrame();
    if (needsFrame) device.BeginFrame();

    const RenderTexture* active = GetActiveRenderTexture();
    const bool needsResolve = active && active->GetAntiAliasing() > 1; // the active target may be the source
    if (needsResolve || setRenderTarget)
        SetRenderTargetForBlit(destination, needsResolve ? uint32_t(RenderTexture::kResolveAll) : 0);

    if (pass == kAllPasses)
        DrawPasses(source, material, 0, material.GetPassCount());
    else if (pass >= 0 && pass < material.GetPassCount())
        DrawPasses(source, material, pass, pass + 1);
    else
        ReportError("Invalid pass number for Graphics.Blit");
    if (needsFrame) device.EndFrame();
}

void DrawFullScreenQuad(GfxDevice& device, bool flipVertically, float uMax, float vMax) {
    constexpr float kDepth = 0.1f;
    device.ImmediateBegin(kPrimitiveQuads);
    device.ImmediateColor(1, 1, 1, 1);
    for (const Vector2f& corner : kUnitQuadCorners) {
        device.ImmediateTexCoordAll(corner.x * uMax, (flipVertically ? 1 - corner.y : corner.y) * vMax, 0);
        device.ImmediateVertex(corner.x, corner.y, kDepth);
    }
    device.ImmediateEnd();
}
