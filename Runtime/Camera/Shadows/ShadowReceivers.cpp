#include "Runtime/Camera/Shadows/ShadowReceivers.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Shadows/CameraShadowSetup.h"
#include "Runtime/Camera/Shadows/ShadowMap.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Textures/RenderTexture.h"

static constinit StaticPropertyName s_ShadowMapTexture("_ShadowMapTexture");

void SetShadowReceiverConstants(const Camera& camera, const Light& light, RenderTexture& shadowMap,
                                const Matrix4x4f& worldToShadow, bool zeroFadeZW) {
    BuiltinShaderParamValues& values = GetGfxDevice().GetBuiltinParamValues();
    values.matrices[BuiltinMatrix("_World2Shadow")] = worldToShadow;
    ShadeWork::GetGlobalPropertySheet().SetTexture(s_ShadowMapTexture, &shadowMap);
    if (light.GetType() == kLightPoint) SetLightPositionRange(light);

    const auto [data, centerAndType] = ComputeShadowFadeParams(camera, light.GetShadows().strength);
    values.vectors[BuiltinVector("ulmar_LightmapFade")] = data;
    values.vectors[BuiltinVector("_LightShadowData")] = zeroFadeZW ? Vector4f{data.x, data.y, 0, 0} : data;
    values.vectors[BuiltinVector("ulmar_ShadowFadeCenterAndType")] = centerAndType;

    const float u = 0.5f / float(shadowMap.GetGLWidth()), v = 0.5f / float(shadowMap.GetGLHeight());
    values.vectors[BuiltinVector("_ShadowOffsets0")] = {-u, -v, 0, 0};
    values.vectors[BuiltinVector("_ShadowOffsets1")] = {u, -v, 0, 0};
    values.vectors[BuiltinVector("_ShadowOffsets2")] = {-u, v, 0, 0};
    values.vectors[BuiltinVector("_ShadowOffsets3")] = {u, v, 0, 0};
}

void SetCascadeShaderParams(const ShadowMap& map) {
    BuiltinShaderParamValues& values = GetGfxDevice().GetBuiltinParamValues();
    std::ranges::copy(std::span(map.worldToShadow).subspan(1), &values.matrices[BuiltinMatrix("_World2Shadow1")]);
    for (int i = 0; i < kMaxShadowCascades; ++i) {
        const size_t cascade = size_t(i);
        values.vectors[BuiltinVector("_LightSplitsNear")][i] = map.splits.distances[cascade];
        values.vectors[BuiltinVector("_LightSplitsFar")][i] = map.splits.distances[cascade + 1];
        values.vectors[BuiltinVector("ulmar_ShadowSplitSpheres0") + i] = map.splitSpheres[cascade];
        values.vectors[BuiltinVector("ulmar_ShadowSplitSqRadii")][i] = map.splitSpheres[cascade].w;
    }
}

void SetLightPositionRange(const Light& light) {
    const auto [x, y, z] = light.GetWorldPosition();
    GetGfxDevice().GetBuiltinParamValues().vectors[BuiltinVector("_LightPositionRange")] = {x, y, z,
                                                                                            1 / light.GetRange()};
}
