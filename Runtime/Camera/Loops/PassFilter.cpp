#include "Runtime/Camera/Loops/PassFilter.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"

using namespace ShadeWork;

PassFilter PassFilter::ForForward(uint32_t availableOptions, bool hasPixelLights) {
    constexpr uint32_t kForAll = 1u << kLightModeAlways | 1u << kLightModeForwardBase;
    return {hasPixelLights ? kForAll | 1u << kLightModeForwardAdd : kForAll, availableOptions};
}

PassFilter PassFilter::ForVertexLit(uint32_t availableOptions, bool lightmapped) {
    constexpr int kTextureUnitsForRGBM = 3;
    const bool useRGBM = gGraphicsCaps.hasRGBMLightmaps && gGraphicsCaps.maxTexUnits >= kTextureUnitsForRGBM;
    const LightMode mode = !lightmapped ? kLightModeVertex : useRGBM ? kLightModeVertexLMRGBM : kLightModeVertexLM;
    return {1u << kLightModeAlways | 1u << mode, availableOptions};
}

int FindVertexLitSubShader(const RuntimeShader& shader, bool lightmapped) {
    return shader.pathSubShader[lightmapped ? kShaderPathVertexLitLightmapped : kShaderPathVertexLit];
}

uint32_t GetQualityPassOptions() {
    return GetQualitySettings().GetCurrent().softVegetation ? uint32_t(kPassOptionSoftVegetation) : 0;
}

bool PassAllowedByQuality(int passIndex, const Material& material) {
    if (passIndex < 0 || passIndex >= material.GetPassCount()) return false;
    return material.GetShader()->GetRuntimeShader()->GetActiveSubShader().GetPass(passIndex).IsEnabledByQuality();
}
