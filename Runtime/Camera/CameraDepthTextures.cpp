#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/Loops/ReplacementLoop.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"

// The depth, or depth and normals, of what a camera sees: drawn before the scene, for its shaders and image filters.

static constinit StaticPropertyName s_DepthTexture("_CameraDepthTexture");
static constinit StaticPropertyName s_DepthNormalsTexture("_CameraDepthNormalsTexture");

struct Camera::DepthTextureKind {
    Shader* shader;
    RenderTextureFormat format;
    ColorRGBAf clearColor; // what the shader would write for the far plane
    FastPropertyName property;
};

Shader* Camera::GetCameraDepthTextureShader() { return FindSupportedShader("Hidden/Camera-DepthTexture"); }
Shader* Camera::GetCameraDepthNormalsTextureShader() { return FindSupportedShader("Hidden/Camera-DepthNormalTexture"); }

void Camera::UpdateDepthTextures(const CullResults& results) {
    const bool isDeferred = results.sceneCullingParameters.renderPath == kRenderPathDeferred;
    const bool softParticles = GetQualitySettings().GetCurrent().softParticles;
    gShaderKeywords.Set(ShaderKeyword::kSoftParticlesOn, softParticles && isDeferred);

    // The deferred loop makes both textures itself, if it can read its own depth buffer.
    int mode = m_DepthTextureMode;
    if (isDeferred) mode = gGraphicsCaps.hasNativeDepthTexture ? 0 : kDepthTexture;
    if (!mode || gGraphicsCaps.shaderLevel < kShaderModel2 || !RenderTexturesAvailable() ||
        !gGraphicsCaps.supportsRenderTextureFormat[kRTFormatDepth])
        return;
    if (mode & kDepthTexture && softParticles) gShaderKeywords.Enable(ShaderKeyword::kSoftParticlesOn);

    bool drewAny = false;
    if (mode & kDepthTexture)
        drewAny |= RenderDepthTexture(results, m_DepthTexture,
                                      {GetCameraDepthTextureShader(), kRTFormatDepth, {1, 1, 1, 1}, s_DepthTexture});
    if (mode & kDepthNormalsTexture)
        drewAny |= RenderDepthTexture(
            results, m_DepthNormalsTexture,
            {GetCameraDepthNormalsTextureShader(), kRTFormatRGBA8, {0.5f, 0.5f, 1, 1}, s_DepthNormalsTexture});
    if (drewAny && GetGfxDevice().GetRenderer() != kGfxRendererMetal) RenderTexture::SetActive(m_CurrentTarget);
}

bool Camera::RenderDepthTexture(const CullResults& results, RenderTexture*& slot, const DepthTextureKind& kind) {
    if (!kind.shader) return false;
    RenderBufferManager& pool = GetRenderBufferManager();
    pool.ReleaseTempBuffer(slot);
    slot =
        pool.GetTempBuffer(pool.kCameraSize, pool.kCameraSize, kDepthFormat16, kind.format, 0, pool.kLinearColors, 1);
    if (!slot || !slot->EnsureCreated()) return false;

    slot->SetFilterMode(kTexFilterPoint);
    RenderTexture::SetActive(slot);
    GraphicsHelper::Clear(kClearAll, kind.clearColor, 1, 0);
    SetupRender(0);
    RenderSceneShaderReplacement(results.visibleNodes, *kind.shader, kRenderTypeTag);
    GetGfxDevice().SetNormalizationBackface(kNormalsKeep, false);
    ShadeWork::GetGlobalPropertySheet().SetTexture(kind.property, slot);
    return true;
}
