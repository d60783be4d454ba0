#include "Runtime/Camera/Lighting/LightSetup.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"

static constinit StaticPropertyName s_MainLightIsBaked("_MainLightIsBaked");

static float GetVertexLightFade(const ForwardLightSelection& selection, int index) {
    if (index == 0 && selection.lastPixelLightFade != 1) return 1 - selection.lastPixelLightFade;
    return index == selection.vertexLightCount - 1 ? selection.vertexLightFade : 1;
}

/// One light in each lane of the vectors, so that a vertex program lights with all four at once.
static void SetupVertexLights(LightSelectionBuffer::Lights lights, const ForwardLightSelection& selection,
                              BuiltinShaderParamValues& values) {
    Vector4f x, y, z, attenuation = {1, 1, 1, 1};
    Vector4f* colors = &values.vectors[BuiltinVector("ulmar_LightColor0")];
    std::fill_n(colors, ForwardLightSelection::kMaxVertexLights, Vector4f());
    for (int i = 0; i < int(lights.size()); ++i) {
        const Light& light = *lights[size_t(i)]->light;
        const Vector3f position = light.GetWorldPosition();
        x[i] = position.x;
        y[i] = position.y;
        z[i] = position.z;
        attenuation[i] = LightQuadraticAttenuation(light.GetRange());
        colors[i] = ToVector(light.GetFinalColor() * (kVertexLightScale * GetVertexLightFade(selection, i)));
    }
    values.vectors[BuiltinVector("ulmar_4LightPosX0")] = x;
    values.vectors[BuiltinVector("ulmar_4LightPosY0")] = y;
    values.vectors[BuiltinVector("ulmar_4LightPosZ0")] = z;
    values.vectors[BuiltinVector("ulmar_4LightAtten0")] = attenuation;
}

void SetupForwardBaseLights(const LightSelectionBuffer& buffer, const ForwardLightSelection& selection) {
    BuiltinShaderParamValues& values = GetGfxDevice().GetBuiltinParamValues();
    SetSHShaderConstants(selection.sh, values);
    gShaderKeywords.Set(ShaderKeyword::kVertexLightOn, selection.vertexLightCount > 0);
    if (selection.vertexLightCount > 0) SetupVertexLights(buffer.GetVertexLights(selection), selection, values);
    if (!selection.mainLight) {
        values.vectors[BuiltinVector("_LightColor0")] = {};
        return;
    }
    SetupForwardAddLight(*selection.mainLight->light, 1);
    const bool isBaked = selection.mainLight->lightmapMode != kLightmappingRealtimeOnly;
    ShadeWork::GetGlobalPropertySheet().SetFloat(s_MainLightIsBaked, isBaked);
}

void SetupForwardAddLight(const Light& light, float fade) {
    BuiltinShaderParamValues& values = GetGfxDevice().GetBuiltinParamValues();
    const bool isDirectional = light.GetType() == kLightDirectional;
    const Vector3f position = isDirectional ? -light.GetForward() : light.GetWorldPosition();
    values.vectors[BuiltinVector("_WorldSpaceLightPos0")] = {position.x, position.y, position.z,
                                                             isDirectional ? 0.f : 1.f};
    light.ComputeObjectToLightMatrix(light.GetWorldToLightMatrix(), values.matrices[BuiltinMatrix("_LightMatrix0")]);
    light.SetLightKeyword();
    light.SetLightColorAndCookie(fade);
}

void SetupFixedFunctionLights(LightSelectionBuffer::Lights lights) {
    const int count = std::min(gGraphicsCaps.maxLights, int(lights.size()));
    for (int i = 0; i < count; ++i) lights[size_t(i)]->light->SetupVertexLight(i, lights[size_t(i)]->fade);
    GetGfxDevice().DisableLights(count);
}
