#include "Runtime/Camera/Shadows/ShadowMapSize.h"
#include "Runtime/Camera/Lighting/ActiveLights.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Shadows/CameraShadowSetup.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Textures/RenderTexture.h"
#include <bit>

namespace {
constexpr float kAmpleVideoMemoryMB = 480; // from here on the largest sizes are doubled
constexpr float kShareOfFreeMemory = 0.3f;
constexpr int kSmallestUsefulSize = 5; // texels

struct SizeRule {
    float texelsPerPixel; // at the highest resolution
    int smallest, largest;
};
constexpr SizeRule kDirectionalSize = {3.8f, 32, 2048}, kSpotSize = {2, 16, 1024}, kPointSize = {1, 16, 512};

int ChooseSize(const CameraShadowSetup& setup, const ActiveLight& light) {
    const bool isPoint = light.type == kLightPoint;
    const SizeRule& rule = isPoint ? kPointSize : light.type == kLightSpot ? kSpotSize : kDirectionalSize;
    const float pixels = std::max(light.screenRect.width * setup.viewWidth, light.screenRect.height * setup.viewHeight);
    const unsigned fullSize = std::bit_ceil(unsigned(FloatToInt<uint16_t>(pixels * rule.texelsPerPixel)));
    const int size = int(fullSize >> (ShadowSettings::kHighestResolution - light.light->GetShadowResolution()));
    if (size < rule.smallest) return rule.smallest;

    const int largest = rule.largest * (gGraphicsCaps.videoMemoryMB >= kAmpleVideoMemoryMB ? 2 : 1);
    return std::min({size, largest, isPoint ? gGraphicsCaps.maxCubeMapSize : gGraphicsCaps.maxRenderTextureSize});
}

int64_t GetBudgetKB() {
    const int64_t screenBytes = GetGfxDevice().GetLiveStats().GetScreenBytes();
    const int64_t usedKB = (screenBytes + RenderTexture::GetMemoryOfCreated()) / 1024;
    return FloatToInt<int64_t>(kShareOfFreeMemory * float(FloatToInt(gGraphicsCaps.videoMemoryMB * 1024) - usedKB));
}

int64_t GetSizeKB(const ShadowMapFormat& map) {
    return RenderTextureMemoryEstimate(map.width, map.height, 1, map.format, map.kDepthFormat, map.dimension, false) /
           1024;
}
} // namespace

std::optional<ShadowMapFormat> ChooseShadowMapFormat(const CameraShadowSetup& setup, const ActiveLight& light,
                                                     int cascadeCount) {
    ShadowMapFormat map;
    map.width = ChooseSize(setup, light);
    map.height = cascadeCount == 2 ? map.width / 2 : map.width; // two cascades lie side by side
    map.format = gGraphicsCaps.hasNativeShadowMap ? kRTFormatShadowMap : kRTFormatDepth;
    if (light.type == kLightPoint) {
        if (!gGraphicsCaps.hasRenderToCubemap) return {};
        map.format = kRTFormatRGBA8;
        map.dimension = kTexDimCube;
    }

    const int64_t budgetKB = GetBudgetKB();
    while (map.height >= kSmallestUsefulSize && GetSizeKB(map) >= budgetKB) {
        map.width /= 2;
        map.height /= 2;
    }
    if (map.height < kSmallestUsefulSize) return {};
    return map;
}
