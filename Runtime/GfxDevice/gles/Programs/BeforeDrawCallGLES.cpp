#include "Runtime/GfxDevice/gles/Programs/BeforeDrawCallGLES.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/Buffers/ConstantBuffersGLES30.h"
#include "Runtime/GfxDevice/gles/Programs/FixedFunctionProgramGLES.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include <cmath>
#include <cstring>
#include <limits>

static Vector4f Repeat(float value) { return {value, value, value, value}; }

/// Updates the fixed-function and fog values, which a shader's own programs may read too.
static void UpdateBuiltinValues(const DrawCallGLES& call) {
    const FixedFunctionInputs& inputs = call.state.fixedFunction;
    Vector4f* vectors = call.values.vectors;
    inputs.PublishMaterial(call.values);
    if (call.fog.mode > kFogDisabled) {
        vectors[BuiltinVector("_glesFogColor")] = ToVector(call.fog.color);
        vectors[BuiltinVector("_glesFogParams")] = GetFogParamsForPrograms(call.fog);
    }
    vectors[BuiltinVector("_glesAlphaTestReference")] = Repeat(inputs.alphaReference);
}

static BoundProgramGLES BindProgram(const DrawCallGLES& call) {
    DeviceStateGLES& state = call.state;
    if (state.gpuProgram)
        return static_cast<GlslGpuProgramGLES*>(state.gpuProgram)
            ->ApplyProgram(*state.parameters, state.parameterValues.data(), call.fog, call.constantBuffers);

    const FixedFunctionInputs& inputs = state.fixedFunction;
    call.values.vectors[BuiltinVector("_glesFFColor")] = inputs.color;
    FixedFunctionState key = BuildFixedFunctionState(inputs, call.fog.mode);
    for (int i = 0; i < key.stageCount; ++i)
        call.values.vectors[BuiltinVector("_glesTextureEnvColor0") + i] = inputs.units[i].constantColor;
    return call.fixedFunctionPrograms.Get(key).Apply(call.values, call.constantBuffers);
}

static void SetInstanceValues(const DrawCallGLES& call, const BoundProgramGLES& program) {
    const BuiltinBindings& bindings = program.parameters->GetBuiltinBindings();
    DeviceStateGLES& state = call.state;
    const InstanceTransforms transforms{state.worldMatrix,        state.UpdateWorldView(call.values.View()),
                                        call.values.Projection(), state.normalization,
                                        call.values.scale.w,      state.fixedFunction};
    for (int i = 0; i < kBuiltinInstanceMatrixCount; ++i)
        if (bindings.matrices[i].location >= 0) program.SetBuiltinMatrix(bindings.matrices[i], transforms.GetMatrix(i));
    program.SetBuiltinVector(bindings.scale, call.values.scale);
}

static void ApplyTextureProperty(const PropertyBlockProperty& property, TextureID texture,
                                 const BoundProgramGLES& program) {
    const auto dimension = TextureDimension(property.textureDimension);
    const auto* parameter = program.parameters->FindTextureParam(property.name, dimension);
    if (parameter && parameter->unit >= 0)
        GetExecutingGfxDevice().SetTexture(kShaderStageFragment, parameter->unit, parameter->samplerUnit, texture,
                                           dimension, std::numeric_limits<float>::infinity());
}

static void ApplyValueProperty(const PropertyBlockProperty& property, std::span<const float> values,
                               const BoundProgramGLES& program) {
    int constantBuffer;
    const auto* parameter = program.parameters->FindValueParam(property.name, &constantBuffer);
    if (!parameter || parameter->rows != property.rows) return;
    if (parameter->rows == 1) {
        Vector4f vector(0, 0, 0, 0);
        memcpy(&vector.x, values.data(), std::min(values.size_bytes(), sizeof vector));
        program.SetVector(constantBuffer, parameter->location, parameter->columns, parameter->type != kShaderParamFloat,
                          vector);
    } else if (values.size_bytes() >= sizeof(Matrix4x4f)) {
        program.SetMatrix(constantBuffer, parameter->location, parameter->rows, values.data());
    }
}

static void ApplyMaterialPropertiesGLES(const MaterialPropertyBlock& block, const BoundProgramGLES& program) {
    for (const PropertyBlockProperty& property : block.properties) {
        const std::span<const float> values = block.values.subspan(size_t(property.offset));
        if (property.textureDimension)
            ApplyTextureProperty(property, TextureID(std::bit_cast<uint32_t>(values[0])), program);
        else
            ApplyValueProperty(property, values, program);
    }
}

void BeforeDrawCallGLES(const DrawCallGLES& call) {
    UpdateBuiltinValues(call);
    BoundProgramGLES program = BindProgram(call);
    if (program.parameters) {
        SetInstanceValues(call, program);
        if (call.state.gpuProgram) ApplyMaterialPropertiesGLES(call.materialProperties, program);
    }
    if (call.constantBuffers) call.constantBuffers->Commit();
}
