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
    ConstantBuffersGLES30* constantBuffers = nullptr; // null on devices without

    // constantBuffer: an index into those of the parameters; -1 for the program itself. A small matrix is the upper
    // left part of the 16 floats.
    void SetVector(int constantBuffer, int location, int columns, bool isInteger, const Vector4f& value) const;
    void SetMatrix(int constantBuffer, int location, int rows, const float* matrix) const;

    // For values that differ from draw call to draw call. Nothing happens when the program doesn't read them.
    void SetBuiltinVector(const BuiltinBinding& binding, const Vector4f& value) const;
    void SetBuiltinMatrix(const BuiltinBinding& binding, const Matrix4x4f& matrix) const;
};

/// Sets all values from those that the device knows.
void ApplyGlslUniforms(const BoundProgramGLES& program, const BuiltinShaderParamValues& values);
/// Sets all values from a buffer that PrepareValues wrote. Gives what follows them there.
const uint8_t* ApplyGlslUniforms(const BoundProgramGLES& program, const uint8_t* values);
