#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include "Runtime/GfxDevice/GfxThreadableDevice.h"
#include "Runtime/GfxDevice/Programs/GfxValueWriter.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/Math/WithW.h"
#include <cmath>

void SetupFixedFunctionLight(BuiltinShaderParamValues& values, int index, const GfxVertexLight& light) {
    const Matrix4x4f& view = values.View();
    Vector4f& position = values.vectors[BuiltinVector("ulmar_LightPosition0") + index];
    Vector4f& spotDirection = values.vectors[BuiltinVector("ulmar_SpotDirection0") + index];
    Vector4f& attenuation = values.vectors[BuiltinVector("ulmar_LightAtten0") + index];
    values.vectors[BuiltinVector("ulmar_LightColor0") + index] = ToVector(light.color);

    if (light.type == kVertexLightDirectional)
        position = WithW(-view.TransformVector(light.position), 0);
    else
        position = WithW(view.TransformPoint(light.position), 1);

    spotDirection = {0, 0, 1, 0};
    attenuation = {-1, 1, light.quadraticAttenuation, light.range * light.range};
    if (light.spotAngle > 0) { // fades from full light at half the cone's angle to none at its edge
        spotDirection = WithW(-view.TransformVector(light.spotDirection), 0);
        float angle = light.spotAngle / 360 * 2 * 3.1415927f;
        float inner = std::cos(angle / 4), outer = std::cos(angle / 2);
        attenuation.x = outer;
        attenuation.y = inner != outer ? 1 / (inner - outer) : 1;
    }
}

void SetFixedFunctionTextureStage(int unit, int samplerUnit, const TextureStageBinding& binding) {
    GfxDevice& device = GetExecutingGfxDevice();
    device.SetTexture(kShaderStageFragment, unit, samplerUnit, binding.textureID, binding.GetDimension(),
                      binding.mipBias);
    if (unit >= kMaxFixedFunctionStages) return;
    Matrix4x4f matrix;
    if (!binding.identityMatrix) std::copy_n(binding.matrix, 16, matrix.m);
    device.SetTextureTransform(unit, binding.GetDimension(), binding.GetTexGen(), binding.identityMatrix, matrix);
}

void AdjustProjectionForZeroToOneDepth(Matrix4x4f& projection, bool isAdjusted, bool flipY) {
    if (isAdjusted) return;
    for (int column = 0; column < 4; ++column) {
        if (flipY) projection.Get(1, column) = -projection.Get(1, column);
        projection.Get(2, column) = 0.5f * projection.Get(2, column) + 0.5f * projection.Get(3, column);
    }
}

Vector4f GetFogParamsForPrograms(const GfxFogParams& fog) {
    constexpr float kInverseSqrtLn2 = 1.2011224f, kInverseLn2 = 1.442695f, kLeastRange = 0.0001f;
    Vector4f params(fog.density * kInverseSqrtLn2, fog.density * kInverseLn2, 0, 0);
    float range = fog.end - fog.start;
    if (fog.mode == kFogLinear && std::abs(range) > kLeastRange) {
        params.z = -1 / range;
        params.w = fog.end / range;
    }
    return params;
}

void SetCombinersFromSheet(GfxThreadableDevice& device, TextureCombiners& combiners, int count,
                           const ShadeWork::PropertySheet& sheet) {
    TempVector<TextureStageBinding> bindings(static_cast<size_t>(count));
    TempVector<Vector4f> colors(static_cast<size_t>(count));
    auto startWriting = [&](void* out) { return GfxValueWriter(sheet, static_cast<uint8_t*>(out), nullptr, nullptr); };
    GfxValueWriter bindingWriter = startWriting(bindings.data()), colorWriter = startWriting(colors.data());
    for (int i = 0; i < count; ++i) {
        const ShadeWork::TextureStage& stage = combiners.stages[i];
        bindingWriter.RecordTexEnv(stage.texture, stage.matrix, i, kTexDimAny);
        colorWriter.RecordVector(stage.constantColor);
    }
    device.SetTextureCombinersThreadable(&combiners, bindings.data(), colors.data());
}
