#include "Runtime/GfxDevice/gles/Programs/BoundProgramGLES.h"
#include "Runtime/GfxDevice/Programs/BuiltinShaderParamValues.h"
#include "Runtime/GfxDevice/gles/Buffers/ConstantBuffersGLES30.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/UniformValueCache.h"
#include "Runtime/Math/FloatToInt.h"

/// The device's index of the program's constant buffer; -1 when the device has none.
static int FindBuffer(const BoundProgramGLES& program, int constantBuffer) {
    if (!program.constantBuffers) return -1;
    const auto& block = program.parameters->constantBuffers[size_t(constantBuffer)];
    return program.constantBuffers->FindIndex(block.name, block.bindIndex, block.size);
}

static int FindBlock(const BoundProgramGLES& program, FastPropertyName name) {
    const auto& blocks = program.parameters->constantBuffers;
    for (size_t i = 0; i < blocks.size(); ++i)
        if (blocks[i].name == name) return int(i);
    return -1;
}

void BoundProgramGLES::SetVector(int constantBuffer, int location, int columns, bool isInteger,
                                 const Vector4f& value) const {
    if (constantBuffer < 0) return uniforms->Set(columns, isInteger, location, value);
    int index = FindBuffer(*this, constantBuffer);
    if (index < 0) return;
    const int integers[] = {FloatToInt(value.x), FloatToInt(value.y), FloatToInt(value.z), FloatToInt(value.w)};
    constantBuffers->SetValue(index, location, isInteger ? static_cast<const void*>(integers) : &value, 4 * columns);
}

void BoundProgramGLES::SetMatrix(int constantBuffer, int location, int rows, const float* m) const {
    if (location < 0) return;
    if (constantBuffer >= 0) {
        int index = FindBuffer(*this, constantBuffer);
        if (index >= 0) constantBuffers->SetMatrix(index, location, rows, m);
    } else if (rows == 3) {
        const float small[] = {m[0], m[1], m[2], m[4], m[5], m[6], m[8], m[9], m[10]};
        gl.UniformMatrix3fv(location, 1, GL_FALSE, small);
    } else {
        gl.UniformMatrix4fv(location, 1, GL_FALSE, m);
    }
}

void BoundProgramGLES::SetBuiltinVector(const BuiltinBinding& binding, const Vector4f& value) const {
    if (binding.location >= 0)
        SetVector(FindBlock(*this, binding.constantBuffer), binding.location, binding.columns, false, value);
}
void BoundProgramGLES::SetBuiltinMatrix(const BuiltinBinding& binding, const Matrix4x4f& matrix) const {
    SetMatrix(FindBlock(*this, binding.constantBuffer), binding.location, binding.rows, matrix.m);
}

void ApplyGlslUniforms(const BoundProgramGLES& program, const BuiltinShaderParamValues& values) {
    for (const auto& value : program.parameters->GetValueParams()) {
        if (!value.name.IsBuiltin()) continue;
        int index = value.name.GetBuiltinIndex();
        if (value.rows == 1)
            program.SetVector(-1, value.location, value.columns, value.type != kShaderParamFloat,
                              values.vectors[index]);
        else
            program.SetMatrix(-1, value.location, value.rows, values.matrices[index].m);
    }
}

const uint8_t* ApplyGlslUniforms(const BoundProgramGLES& program, const uint8_t* values) {
    GpuProgramValueReader reader(values);
    auto apply = [&](int constantBuffer, const auto& parameters) {
        for (const auto& value : parameters) {
            int floatCount;
            if (value.rows == 1)
                program.SetVector(constantBuffer, value.location, value.columns, value.type != kShaderParamFloat,
                                  reader.ReadVector());
            else
                program.SetMatrix(constantBuffer, value.location, value.rows, reader.ReadMatrix(floatCount));
        }
    };
    apply(-1, program.parameters->GetValueParams());
    const auto& blocks = program.parameters->constantBuffers;
    for (size_t i = 0; i < blocks.size(); ++i) apply(int(i), blocks[i].values);
    return reader.GetPosition();
}
