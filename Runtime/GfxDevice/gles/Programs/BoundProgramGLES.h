#pragma once
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include "Runtime/Math/Matrix4x4.h"

class ConstantBuffersGLES30;
class UniformValueCache;
struct BuiltinShaderParamValues;

/// The program that the next draw call uses, and the way to set its values. All null when there is none.
struct BoundProgramGLES {
    const GpuProgramParameters* parameters = nullptr;
    UniformValueCache* uniforms = nullptr;
    ConstantBuffersGLES30* constantBuffers = nullptr; // null on OpenGL ES 2

    // constantBuffer is an index into the parameters' constant buffers, or -1 for a uniform outside of them. matrix is
    // always 4 x 4 floats, of which a smaller one takes the upper left part.
    void SetVector(int constantBuffer, int location, int columns, bool isInteger, const Vector4f& value) const;
    void SetMatrix(int constantBuffer, int location, int rows, const float* matrix) const;

    // For values that differ from draw call to draw call. Nothing happens when the program doesn't read them.
    void SetBuiltinVector(const BuiltinBinding& binding, const Vector4f& value) const;
    void SetBuiltinMatrix(const BuiltinBinding& binding, const Matrix4x4f& matrix) const;
};

/// Sets the built-in uniforms from the device's values.
void ApplyGlslUniforms(const BoundProgramGLES& program, const BuiltinShaderParamValues& values);
/// Sets all uniforms from a buffer that PrepareValues wrote. Returns the position behind their values there.
const uint8_t* ApplyGlslUniforms(const BoundProgramGLES& program, const uint8_t* values);
