/*
 * Gathers a camera's lights in a light buffer that is tested against the depth and stencil of the
 * camera's target. RenderPrePassLighting runs the lights through one LightPass, which renders a
 * light's shadows, uploads its values and draws its geometry, while the stencil bits of the base
 * pass decide which pixels it reaches. The buffer is made for the first light that needs it.
 * Finish must come last: it resets state that the lights changed and supplies a small unlit
 * texture if there is no buffer.
 */
#include "Runtime/Camera/Deferred/PrePassLighting.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Deferred/LightGeometry.h"
#include "Runtime/Camera/Deferred/PrePassShadows.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Shadows/ShadowKeywords.h"
#include "Runtime/Camera/Shadows/WireframeOff.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture2D.h"

using namespace PrePassStencil;

static constinit BuiltinMaterial s_LightingMaterial("Hidden/Internal-PrePassLighting");
static constinit StaticPropertyName s_LightPos("_LightPos"), s_LightDir("_LightDir"), s_LightColor("_LightColor"),
    s_LightAsQuad("_LightAsQuad"), s_LightTexture0("_LightTexture0"), s_LightTextureB0("_LightTextureB0"),
    s_ShadowMapTexture("_ShadowMapTexture"), s_ViewToWorld("_ViewToWorld");

namespace {
Matrix4x4f GetWorldToCookieMatrix(const Light& light) {
    Matrix4x4f toCookie;
    if (light.GetType() == kLightDirectional) {
        // Spreads one cookie size around the light over 0 to 1: with a size of 10, x from -5 to 5
        // becomes -0.5 to 0.5 and then 0 to 1. The depth is flattened to 0.
        toCookie.SetTranslate({0.5f, 0.5f, 0});
        toCookie.Scale({1 / light.GetCookieSize(), 1 / light.GetCookieSize(), 0});
    } else if (light.GetType() == kLightSpot) {
        toCookie.SetTranslate({0.5f, 0.5f, 0});
        toCookie = toCookie * light.GetSpotProjectionMatrix(0);
        toCookie.Scale({-0.5f, -0.5f, 1});
    }
    return toCookie * light.GetWorldToLightMatrix();
}

class LightPass {
public:
    LightPass(const PrePassContext& context, const Vector4f& shadowFade)
        : m_Context(context),
          m_ShadowFade(shadowFade) {}

    /// Returns the light's shadows, which the caller releases.
    RenderTexture* RenderPrePassLight(const ActiveLight& active, Material& material);
    RenderTexture* Finish(); // returns the light buffer

private:
    ColorRGBAf GetNoLight() const { return m_IsHDR ? ColorRGBAf{0, 0, 0, 0} : ColorRGBAf{1, 1, 1, 1}; }
    bool EnsureLightBuffer();
    void RestoreTargetAndMatrices();
    void SetUpLight(const ActiveLight& active, Material& material);
    void MarkLightVolume(const ActiveLight& active, int layerBits);
    void SetFade(const Light& light, bool isBesideLightmaps);
    void SetVolumeSides(bool isVolume, bool isCameraInside);
    void DrawLight(const ActiveLight& active, Material& material);

    // Members are initialized in the order of their declaration, and later ones read earlier ones:
    // m_IsHDR needs m_Context, and m_Values needs m_Device.
    const PrePassContext& m_Context;
    const Vector4f m_ShadowFade;
    const bool m_IsHDR = m_Context.camera.GetUsesHDR();
    const bool m_HasDualLightmaps = GetLightmapSettings().HasDualLightmaps();
    GfxDevice& m_Device = GetGfxDevice();
    BuiltinShaderParamValues& m_Values = m_Device.GetBuiltinParamValues();
    const WireframeOff m_Solid;
    const DeviceMVPMatricesState m_Matrices;
    RenderTexture* m_LightBuffer = nullptr;
};

// After a failure m_LightBuffer stays null, so the next light tries again, and Finish falls back
// to its small texture if none succeeds.
bool LightPass::EnsureLightBuffer() {
    if (m_LightBuffer) return true;
    m_LightBuffer = GetScreenBuffer(m_IsHDR ? m_Device.GetDefaultHDRRenderTextureFormat() : kRTFormatRGBA8);
    if (!m_LightBuffer) return false;
    ActivateWithDepthOf(*m_LightBuffer, m_Context.target, RenderTexture::kDontRestoreColor);
    GraphicsHelper::Clear(kClearColor, GetNoLight(), 1, 0);
    RestoreTargetAndMatrices();
    return true;
}

void LightPass::RestoreTargetAndMatrices() {
    ActivateWithDepthOf(*m_LightBuffer, m_Context.target, 0);
    m_Device.SetProjectionMatrix(m_Matrices.GetProjection());
    m_Device.SetViewMatrix(m_Matrices.GetView());
    SetClippingPlaneShaderProps(m_Device);
    m_Device.SetNormalizationBackface(kNormalsKeep, false);
}

void LightPass::SetUpLight(const ActiveLight& active, Material& material) {
    const Light& light = *active.light;
    light.SetLightKeyword();
    m_Values.matrices[BuiltinMatrix("_LightMatrix0")] = GetWorldToCookieMatrix(light);
    Texture* cookie = light.GetCookie();
    if (!cookie && active.type == kLightSpot) cookie = GetRenderSettings().GetSpotCookie();
    if (cookie) material.SetTexture(s_LightTexture0, cookie);
    material.SetTexture(s_LightTextureB0, GetAttenuationTexture());

    ShadeWork::PropertySheet& globals = ShadeWork::GetGlobalPropertySheet();
    const Vector3f position = light.GetWorldPosition(), direction = light.GetForward();
    globals.SetVector(s_LightColor, ToVector(light.GetFinalColor() * 2));
    // The shader has to know this, as the quad carries view rays in its normals and the volumes
    // don't.
    globals.SetFloat(s_LightAsQuad, IsDrawnAsQuad(active));
    // The inverse square of the range scales a squared distance to 0 to 1: for a range of 10 it is
    // 0.01, so a distance of 5 gives 25 * 0.01 = 0.25.
    globals.SetVector(s_LightPos, {position.x, position.y, position.z, 1 / (light.GetRange() * light.GetRange())});
    globals.SetVector(s_LightDir, {direction.x, direction.y, direction.z, 0});
    globals.SetMatrix(s_ViewToWorld, m_Context.camera.GetCameraToWorldMatrix());
}

/// Depth-fail stencil test: each face of the volume that lies behind a surface flips the bit, so that it stays set
/// where the surface is inside the volume.
void LightPass::MarkLightVolume(const ActiveLight& active, int layerBits) {
    // A surface in front of the whole volume has two faces behind it and flips the bit twice, one
    // beyond the volume never flips it, and one inside flips it once, by the back face. Hence
    // culling is off, and DrawLight doesn't mark volumes that a clip plane cuts. The pass itself
    // hardly matters, since no colour is written; the states follow it because activating a pass
    // sets its own.
    if (!Material::GetDefaultMaterial()->SetPass(0)) return;
    m_Device.SetBlendState(m_Device.CreateBlendState({.renderTargetWriteMask = 0}), 0);
    m_Device.SetRasterState(m_Device.CreateRasterState({.cullMode = CullMode::Off}));
    m_Device.SetDepthState(m_Device.CreateDepthState({.depthWrite = false}));
    // If layers are excluded, pixels that hold exactly the reference's bits are passed over. The
    // inside bit isn't part of the reference, so a pixel flipped once stays unequal and its second
    // face still counts.
    const GfxStencilState stencil =
        MakeStencilState(layerBits ? CompareFunction::NotEqual : CompareFunction::Always, 0xFF, kInsideLightVolume,
                         StencilOp::Keep, StencilOp::Keep, StencilOp::Invert);
    m_Device.SetStencilState(m_Device.CreateStencilState(stencil), layerBits | kDrawn | kWithoutBakedLight);
    DrawLightGeometry(m_Context.camera, active);
    m_Device.SetBlendState(m_Device.CreateBlendState({}), 0);
}

/// Either the light's shadows fade out with the distance, or the light itself fades in where the lightmaps fade out.
void LightPass::SetFade(const Light& light, bool isBesideLightmaps) {
    // z and w go to one of the two vectors and zeros to the other, so that the two fades aren't
    // applied together. A shadow strength of 0.8 gives 1 - 0.8 = 0.2, the light that remains in
    // full shadow.
    const auto [x, y, z, w] = m_ShadowFade;
    const float shadowed = 1 - light.GetShadows().strength;
    m_Values.vectors[BuiltinVector("ulmar_LightmapFade")] = isBesideLightmaps ? m_ShadowFade : Vector4f{x, y, 0, 0};
    m_Values.vectors[BuiltinVector("_LightShadowData")] =
        isBesideLightmaps ? Vector4f{shadowed, y, 0, 0} : Vector4f{shadowed, y, z, w};
}

/// Draws each pixel once: on the volume's near side, or on its far side if the near one is cut off by the camera.
void LightPass::SetVolumeSides(bool isVolume, bool isCameraInside) {
    // Near faces count where they lie in front of the surface, far faces where they lie behind it.
    // A quad is drawn unculled, with the test for near faces.
    CullMode culled = CullMode::Off;
    if (isVolume) culled = isCameraInside ? CullMode::Front : CullMode::Back;
    m_Device.SetRasterState(m_Device.CreateRasterState({.cullMode = culled}));
    m_Device.SetDepthState(
        m_Device.CreateDepthState({false, isCameraInside ? CompareFunction::Greater : CompareFunction::LessEqual}));
}

/// A baked light is drawn only on objects without baked light. With dual lightmaps a second pass fades it in on the
/// others, within the shadow distance.
void LightPass::DrawLight(const ActiveLight& active, Material& material) {
    const bool isBaked = active.lightmapMode != kLightmappingRealtimeOnly;
    const int passCount = isBaked && m_HasDualLightmaps && active.hasShadows ? 2 : 1;
    const int layerBits = m_Context.layerBits.GetBitsOf(~active.light->GetCullingMask());
    const bool isVolume = !IsDrawnAsQuad(active);
    // A marked light isn't baked and so has a single pass; a second one would find the marks
    // erased by the first.
    const bool isMarked = isVolume && !isBaked && !active.intersectsNear && !active.intersectsFar;
    if (isMarked) MarkLightVolume(active, layerBits);

    for (int pass = 0; pass < passCount; ++pass) {
        const bool isFirst = pass == 0;
        SetFade(*active.light, !isFirst);
        if (!material.SetPass(m_IsHDR && material.GetPassCount() >= 2 ? 1 : 0)) continue;

        const int mark = isMarked ? kInsideLightVolume : 0;
        // Bits that are tested but missing from the reference must be 0. So objects on layers that
        // the light excludes are rejected, the first pass of a baked light wants
        // kWithoutBakedLight set, and the second wants it clear, along with kBeyondShadowDistance.
        const int tested = kDrawn | (isBaked ? kWithoutBakedLight : 0) | (isFirst ? 0 : kBeyondShadowDistance);
        // Erases the mark whatever the outcome of the tests, so that the next light doesn't find
        // it.
        const StencilOp afterwards = isMarked ? StencilOp::Zero : StencilOp::Keep;
        const GfxStencilState stencil = MakeStencilState(CompareFunction::Equal, layerBits | tested | mark, mark,
                                                         afterwards, afterwards, afterwards);
        m_Device.SetStencilState(m_Device.CreateStencilState(stencil),
                                 kDrawn | (isBaked && isFirst ? kWithoutBakedLight : 0) | mark);
        SetVolumeSides(isVolume, isVolume && active.intersectsNear);
        DrawLightGeometry(m_Context.camera, active);
    }
}

RenderTexture* LightPass::RenderPrePassLight(const ActiveLight& active, Material& material) {
    if (m_Context.camera.IsDestroyed() || !EnsureLightBuffer()) return nullptr;
    RenderTexture* shadows = RenderPrePassShadows(m_Context, active);
    // Scripts may have run while the shadow casters were found. The shadows are returned even so,
    // because the caller has to release them.
    if (m_Context.camera.IsDestroyed() || !m_Context.target.IsCreated()) return shadows;
    if (active.shadowedLightSlot) RestoreTargetAndMatrices();
    if (shadows) material.SetTexture(s_ShadowMapTexture, shadows);
    SetUpLight(active, material);
    DrawLight(active, material);
    return shadows;
}

RenderTexture* LightPass::Finish() {
    constexpr int kNoLightSize = 16;
    ClearShadowKeywords();
    // The lights have overwritten this vector, so it is set once more for the final pass.
    m_Values.vectors[BuiltinVector("ulmar_LightmapFade")] =
        m_HasDualLightmaps ? m_ShadowFade : Vector4f{m_ShadowFade.x, m_ShadowFade.y, 1, 1};
    m_Device.SetStencilState(m_Device.CreateStencilState({}), 0);
    if (m_LightBuffer) return m_LightBuffer;

    // A single colour fills it, so 16 by 16 pixels do for the whole screen. If even this fails,
    // RenderPrePassFinal uses a built-in texture.
    RenderTexture* noLight = GetRenderBufferManager().GetTempBuffer(
        kNoLightSize, kNoLightSize, kDepthFormatNone, kRTFormatRGBA8, 0, RenderBufferManager::kLinearColors, 1);
    if (!noLight) return nullptr;
    RenderTexture::SetActive(noLight);
    GraphicsHelper::Clear(kClearColor, GetNoLight(), 1, 0);
    m_Device.IgnoreNextUnresolveOnSurface(m_Context.target.GetDepthSurface());
    return noLight;
}
} // namespace

PrePassLightingResults RenderPrePassLighting(const PrePassContext& context, const Vector4f& shadowFade) {
    LightPass pass(context, shadowFade);
    GetGfxDevice().SetNormalizationBackface(kNormalsKeep, false);
    GetGfxDevice().SetWorldMatrix({});

    PrePassLightingResults results;
    if (Material* material = s_LightingMaterial.Get()) {
        // The main light comes last: the forward loop uses its shadows again.
        const ActiveLights& active = context.loop.cullResults->activeLights;
        // hasMainLight counts as 0 or 1 here, so the first entry is skipped exactly when it is the
        // main light. The other lights' shadows serve one light each and go back to the pool at
        // once.
        for (const ActiveLight& light : std::span(active.lights).subspan(active.hasMainLight))
            if (light.onScreen) GetRenderBufferManager().ReleaseTempBuffer(pass.RenderPrePassLight(light, *material));
        if (active.hasMainLight) results.mainShadowMap = pass.RenderPrePassLight(active.lights[0], *material);
    }
    results.lightBuffer = pass.Finish();
    return results;
}
