/*
 * Answers what the device and the quality level allow, and switches the global shader keywords to
 * match one shadow map. The keywords outlast the call, so each selection sets or clears every one
 * that it decides on.
 */
#include "Runtime/Camera/Shadows/ShadowKeywords.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/Settings/QualitySettings.h"

bool DeviceSupportsShadows() {
    const GraphicsCaps& caps = gGraphicsCaps;
    return caps.shaderLevel >= kShaderModel2 && caps.hasRenderToTexture &&
           caps.supportsRenderTextureFormat[kRTFormatDepth] && caps.hasRenderToCubemap &&
           caps.npotRenderTextureSupport != NPOTSupport::None;
}

bool SoftShadowsEnabled() {
    const QualitySetting& quality = GetQualitySettings().GetCurrent();
    return gGraphicsCaps.hasSoftShadows && quality.shadows >= kShadowSoft && quality.shadowDistance > 0;
}

// Every setting other than close fit counts as stable.
bool UsesStableFitShadows() { return GetQualitySettings().GetCurrent().shadowProjection != kShadowCloseFit; }

void SelectShadowKeywords(LightType lightType, ShadowType shadowType, bool screenSpace, bool softAllowed) {
    // Exactly one of screen, cube and depth is on after a call: a point light's own map gives
    // cube, a spot light's gives depth. Native comparison stays off for cubes, and for collected
    // shadows, which are read from a colour texture.
    const bool isCube = !screenSpace && lightType == kLightPoint;
    const bool isCollected = screenSpace && gGraphicsCaps.hasScreenShadowCollection; // into a colour texture
    gShaderKeywords.Disable(ShaderKeyword::kShadowsOff);
    gShaderKeywords.Set(ShaderKeyword::kShadowsScreen, screenSpace);
    gShaderKeywords.Set(ShaderKeyword::kShadowsCube, isCube);
    gShaderKeywords.Set(ShaderKeyword::kShadowsDepth, !screenSpace && !isCube);
    gShaderKeywords.Set(ShaderKeyword::kShadowsNative, gGraphicsCaps.hasNativeShadowMap && !isCube && !isCollected);
    gShaderKeywords.Set(ShaderKeyword::kShadowsSoft, shadowType == kShadowSoft && softAllowed);
    gShaderKeywords.Set(ShaderKeyword::kShadowsSplitSpheres,
                        lightType == kLightDirectional && shadowType != kShadowNone && UsesStableFitShadows());
}

void ClearShadowKeywords() {
    // This relies on the shadow keywords being numbered without a gap from kShadowsOff to
    // kShadowsNative.
    for (int index = ShaderKeyword::kShadowsOff; index <= ShaderKeyword::kShadowsNative; ++index)
        gShaderKeywords.Set(ShaderKeyword::Index(index), index == ShaderKeyword::kShadowsOff);
}
