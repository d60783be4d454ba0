#include "Runtime/Camera/Lighting/LightSetup.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"

static constinit StaticPropertyName s_MainLightIsBaked("_MainLightIsBaked");

static float GetVertexLightFade(const ForwardLightSelection& selection, int index) {
    if (index == 0 && selection.repeatsLastPixelLight) return 1 - selection.lastPixelLightFade;
    return index == selection.vertexLightCount - 1 ? selection.vertexLightFade : 1;
}

/// One light in each lane of the vectors, so that a vertex program lights with all four at once.
static void SetupVertexLights(LightSelectionBuffer::Lights lights, const ForwardLightSelection& selection,
                              BuiltinShaderParamValues& values) {
    Vector4f x, y, z, attenuation = {1, 1, 1, 1};
    std::fill_n(&values.vectors[BuiltinVector("ulmar_LightColor0")], ForwardLightSelection::kMaxVertexLights,
                Vector4f());
    for (int i = 0; i < int(lights.size()); ++i) {
        GfxVertexLight light;
        lights[size_t(i)]->light->FillVertexLightData(light);
        light.color = light.color * (kVertexLightScale * GetVertexLightFade(selection, i));
        SetupFixedFunctionLight(values, i, light); // the colour, and a spot light's cone
        x[i] = light.position.x;
        y[i] = light.position.y;
        z[i] = light.position.z;
        attenuation[i] = light.quadraticAttenuation;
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
