#include "Runtime/GfxDevice/FixedFunction/FixedFunctionInputs.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Programs/BuiltinShaderParamValues.h"
#include <algorithm>

void FixedFunctionInputs::SetMaterial(const ColorRGBAf& ambientColor, const ColorRGBAf& diffuseColor,
                                      const ColorRGBAf& specularColor, const ColorRGBAf& emissiveColor,
                                      float shininess01) {
    auto opaque = [](const ColorRGBAf& rgb) { return Vector4f(rgb.r, rgb.g, rgb.b, 1); };
    ambient = opaque(ambientColor);
    diffuse = ToVector(diffuseColor);
    specular = opaque(specularColor);
    emission = opaque(emissiveColor);
    shininess = std::clamp(shininess01, 0.f, 1.f) * 128;
}

void FixedFunctionInputs::PublishMaterial(BuiltinShaderParamValues& values) const {
    if (!lighting) return;
    values.vectors[BuiltinVector("_glesFrontMaterial.emission")] = emission;
    values.vectors[BuiltinVector("_glesFrontMaterial.ambient")] = ambient;
    values.vectors[BuiltinVector("_glesFrontMaterial.diffuse")] = diffuse;
    values.vectors[BuiltinVector("_glesFrontMaterial.specular")] = specular;
    values.vectors[BuiltinVector("_glesFrontMaterial.shininess")] = {shininess, shininess, shininess, shininess};
}

static void SetBit(uint32_t& mask, int bit, bool on) { mask = (mask & ~(1u << bit)) | uint32_t(on) << bit; }

void FixedFunctionInputs::RefreshTexGenMasks(int unit) {
    SetBit(positionMask, unit, units[unit].needsPosition);
    SetBit(normalMask, unit, units[unit].needsNormal);
}

void FixedFunctionInputs::SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                                              const Matrix4x4f& matrix) {
    TextureUnitState& state = units[unit];
    state.matrix = identity ? Matrix4x4f() : matrix;
    state.identityMatrix = identity;
    state.texGen = texGen;
    state.needsPosition = NeedsPosition(texGen);
    state.needsNormal = NeedsNormal(texGen);
    const float* m = state.matrix.m;
    state.projected = dimension == kTexDim2D && !identity && (m[3] != 0 || m[7] != 0 || m[11] != 0 || m[15] != 1);
    RefreshTexGenMasks(unit);
}

static Matrix4x4f GetTextureMatrix(const InstanceTransforms& transforms, int stage) {
    if (stage >= transforms.fixedFunction.stageCount) return {};
    const TextureUnitState& unit = transforms.fixedFunction.units[stage];
    switch (unit.texGen) {
    case -1:
    case kTexGenNone:
    case kTexGenSphereMap:
    case kTexGenObjectLinear: return unit.identityMatrix ? Matrix4x4f() : unit.matrix;
    case kTexGenEyeLinear: return unit.matrix * transforms.worldView;
    case kTexGenCubeReflect:
    case kTexGenCubeNormal: { // transforms directions without changing their length
        Matrix4x4f matrix = transforms.worldView;
        float scale = 1 / Magnitude(transforms.world.GetAxis(0));
        for (int column = 0; column < 3; ++column)
            for (int row = 0; row < 3; ++row) matrix.Get(row, column) *= scale;
        matrix.m[12] = matrix.m[13] = matrix.m[14] = 0;
        return matrix;
    }
    }
    ReportError("Unknown TexGen mode %d", unit.texGen);
    return {};
}

Matrix4x4f InstanceTransforms::GetMatrix(int index) const {
    auto scaled = [&](Matrix4x4f matrix) { // undoes a uniform scale, so that normals keep their length
        if (normalization != kNormalsNormalize) return matrix;
        for (int column = 0; column < 3; ++column)
            for (int row = 0; row < 3; ++row) matrix.Get(row, column) *= inverseScale;
        return matrix;
    };
    Matrix4x4f matrix;
    switch (index) {
    case BuiltinInstanceMatrix("glstate_matrix_mvp"): return projection * worldView;
    case BuiltinInstanceMatrix("glstate_matrix_modelview0"): return worldView;
    case BuiltinInstanceMatrix("glstate_matrix_transpose_modelview0"): TransposeMatrix4x4(worldView, matrix); break;
    case BuiltinInstanceMatrix("glstate_matrix_invtrans_modelview0"):
        Matrix4x4f::InvertAffine(scaled(worldView), matrix);
        matrix.Transpose();
        break;
    case BuiltinInstanceMatrix("_Object2World"): return world;
    case BuiltinInstanceMatrix("_World2Object"): Matrix4x4f::InvertAffine(scaled(world), matrix); break;
    case BuiltinInstanceMatrix("_glesNormalMatrix"): return scaled(worldView);
    default: return GetTextureMatrix(*this, index - BuiltinInstanceMatrix("glstate_matrix_texture0"));
    }
    return matrix;
}
