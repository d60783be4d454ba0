#pragma once
#include "Runtime/GfxDevice/Programs/BuiltinShaderParams.h"
#include "Runtime/GfxDevice/Properties/TexEnv.h"
#include "Runtime/Math/Matrix4x4.h"

/// The values that shaders read by a built-in name: values.vectors[BuiltinVector("_Time")] = ...
struct BuiltinShaderParamValues {
    Vector4f vectors[kBuiltinVectorCount];
    Matrix4x4f matrices[kBuiltinMatrixCount];
    ShadeWork::TexEnv texEnvs[kBuiltinTextureCount];
    Vector4f scale; // "ulmar_Scale"

    BuiltinShaderParamValues();

    Matrix4x4f& View() { return matrices[BuiltinMatrix("ulmar_MatrixV")]; }
    Matrix4x4f& Projection() { return matrices[BuiltinMatrix("glstate_matrix_projection")]; }
    Matrix4x4f& ViewProjection() { return matrices[BuiltinMatrix("ulmar_MatrixVP")]; }
};

constexpr Vector4f ToVector(const ColorRGBAf& color) { return {color.r, color.g, color.b, color.a}; }
