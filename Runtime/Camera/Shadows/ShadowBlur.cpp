/*
 * Replaces a screen-space shadow texture by a blurred copy, drawn as one full-screen quad into a
 * second pooled buffer. The kernel is scaled on the CPU on each call and handed to the material as
 * eight offsets. The source goes back to the pool only once the quad that samples it has been
 * drawn; both early exits return it unreleased, so the caller owns exactly one texture either way.
 */
#include "Runtime/Camera/Shadows/ShadowBlur.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Shadows/WireframeOff.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"

namespace {
constinit BuiltinMaterial s_PlainBlur("Hidden/Shadow-ScreenBlur");
constinit BuiltinMaterial s_RotatedBlur("Hidden/Shadow-ScreenBlurRotated"); // rotates the kernel from pixel to pixel
constinit StaticPropertyName s_MainTex("_MainTex");
constinit StaticPropertyName s_ShadowBlurParams("ulmar_ShadowBlurParams");

struct Tap {
    StaticPropertyName name;
    Vector2f offset;
};
constinit Tap s_Kernel[] = {{StaticPropertyName("_BlurOffsets0"), {-0.957152f, -0.387798f}},
                            {StaticPropertyName("_BlurOffsets1"), {-0.799006f, 0.953368f}},
                            {StaticPropertyName("_BlurOffsets2"), {0.940856f, 0.726248f}},
                            {StaticPropertyName("_BlurOffsets3"), {0.59923f, -0.8810998f}},
                            {StaticPropertyName("_BlurOffsets4"), {-0.288248f, -0.8555254f}},
                            {StaticPropertyName("_BlurOffsets5"), {0.038728f, 0.890072f}},
                            {StaticPropertyName("_BlurOffsets6"), {0.9541f, -0.130284f}},
                            {StaticPropertyName("_BlurOffsets7"), {-0.455428f, 0.317178f}}};

constexpr float kRotatedKernelScale = 0.8f;
constexpr float kDepthTolerance = 0.2f; // world units: taps that differ by more belong to another surface
constexpr float kFullBlurDistance = 4;  // world units, at a softness fade of 1

/// A larger window gets a wider blur, up to twice as wide.
float GetAreaFactor() {
    // A window of 640 by 480 or less gives 1, 800 by 600 gives 1.25 * 1.25 = 1.5625, and 1280 by
    // 960 would give 4 but is held at 2.
    const Rectf& window = GetRenderManager().GetWindowRect();
    return std::clamp(std::trunc(window.width) / 640 * std::trunc(window.height) / 480, 1.f, 2.f);
}
} // namespace

RenderTexture* BlurScreenShadows(RenderTexture& source, float cameraFar, float softness, float softnessFade) {
    Material* material = s_RotatedBlur.Get();
    // The scale depends on which shader was found, so the radius is worked out before the plain
    // blur is tried as a fallback.
    const float radius = softness * GetAreaFactor() * (material ? kRotatedKernelScale : 1);
    if (!material) material = s_PlainBlur.Get();
    if (!material) return &source;
    RenderBufferManager& pool = GetRenderBufferManager();
    RenderTexture* blurred = pool.GetTempBuffer(pool.kCameraSize, pool.kCameraSize, kDepthFormatNone, kRTFormatRGBA8, 0,
                                                pool.kLinearColors, 1);
    if (!blurred) return &source;

    // Both distances become fractions of the far distance: with cameraFar 1000 and a fade of 1
    // they are 0.0002 and 0.004.
    ShadeWork::GetGlobalPropertySheet().SetVector(
        s_ShadowBlurParams, {kDepthTolerance / cameraFar, kFullBlurDistance / cameraFar * softnessFade, 0, 0});
    // Point filtering makes each tap read one texel as it was stored, not a mix of neighbours that
    // may lie on different surfaces.
    source.SetFilterMode(kTexFilterPoint);
    for (const Tap& tap : s_Kernel) {
        const Vector2f offset = Scale(tap.offset, source.GetTexelSize() * radius);
        material->SetColor(tap.name, {offset.x, offset.y, 0, 0});
    }
    material->SetTexture(s_MainTex, &source);

    GfxDevice& device = GetGfxDevice();
    RenderTexture::SetActive(blurred);
    const WireframeOff wireframeOff;
    const DeviceMVPMatricesState savedMatrices;
    GraphicsHelper::Clear(kClearColor, {1, 0, 1, 0}, 1, 0);
    LoadFullScreenOrthoMatrix(device);
    if (material->SetPass(0)) DrawFullScreenQuad(device, false, 1, 1);
    pool.ReleaseTempBuffer(&source);
    return blurred;
}
