#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES.h"

// Transforms and fixed-function values. They are only stored here, until BeforeDrawCallGLES sends them.

void GfxDeviceGLES::SetWorldMatrix(const Matrix4x4f& matrix) {
    m_State.worldMatrix = matrix;
    m_State.isWorldViewCurrent = false;
}

void GfxDeviceGLES::SetViewMatrix(const Matrix4x4f& matrix) {
    m_BuiltinParamValues.View() = matrix;
    m_BuiltinParamValues.ViewProjection() = m_BuiltinParamValues.Projection() * matrix;
    m_State.worldMatrix = {};
    m_State.isWorldViewCurrent = false;
}

void GfxDeviceGLES::SetProjectionMatrix(const Matrix4x4f& matrix) {
    m_State.projectionMatrix = matrix;
    m_BuiltinParamValues.Projection() = matrix;
    m_BuiltinParamValues.ViewProjection() = matrix * m_BuiltinParamValues.View();
}

void GfxDeviceGLES::GetWorldViewMatrix(Matrix4x4f& out) { out = m_State.UpdateWorldView(m_BuiltinParamValues.View()); }

void GfxDeviceGLES::SetFFLighting(bool on, bool separateSpecular, ColorMaterialMode colorMaterial) {
    m_State.fixedFunction.lighting = on;
    m_State.fixedFunction.separateSpecular = separateSpecular;
    m_State.fixedFunction.colorMaterial = uint8_t(colorMaterial);
}

void GfxDeviceGLES::SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                                const ColorRGBAf& emissive, float shininess) {
    m_State.fixedFunction.SetMaterial(ambient, diffuse, specular, emissive, shininess);
}

void GfxDeviceGLES::SetColor(const ColorRGBAf& color) {
    m_State.fixedFunction.color = ToVector(color);
    ImmediateColor(color.r, color.g, color.b, color.a);
}

void GfxDeviceGLES::DisableLights(int startIndex) {
    m_State.fixedFunction.lightCount = std::clamp(startIndex, 0, gGraphicsCaps.maxLights);
    for (int i = m_State.fixedFunction.lightCount; i < gGraphicsCaps.maxLights; ++i) {
        m_BuiltinParamValues.vectors[BuiltinVector("ulmar_LightColor0") + i] = {0, 0, 0, 0};
        m_BuiltinParamValues.vectors[BuiltinVector("ulmar_LightPosition0") + i] = {0, 0, 1, 0};
    }
}

void GfxDeviceGLES::SetLight(int index, const GfxVertexLight& light) {
    if (index < 0 || index >= gGraphicsCaps.maxLights) return;
    m_State.fixedFunction.lightTypes[index] = light.type;
    SetupFixedFunctionLight(m_BuiltinParamValues, index, light);
}

void GfxDeviceGLES::SetAmbient(const ColorRGBAf& color) {
    m_BuiltinParamValues.vectors[BuiltinVector("glstate_lightmodel_ambient")] = ToVector(color);
}

void GfxDeviceGLES::DisableFog() {
    if (m_FogParams.mode == kFogDisabled) return;
    m_FogParams.mode = kFogDisabled;
    m_FogParams.density = 0;
}
