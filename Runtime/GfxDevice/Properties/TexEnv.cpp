#include "Runtime/GfxDevice/Properties/TexEnv.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Textures/Texture.h"
#include <algorithm>
#include <cmath>

namespace ShadeWork {
TextureID defaultTextureIDs[kTexDimAny + 1] = {};

TexEnv::~TexEnv() {
    if (texture) texture->DetachPropertyBinding(*this);
}

void TexEnv::SetTexture(Texture* newTexture) {
    if (texture) texture->DetachPropertyBinding(*this);
    textureID = boundTextureID = newTexture ? newTexture->GetTextureID() : TextureID::None;
    if (!newTexture) return;
    newTexture->AttachPropertyBinding(*this);
    dimension = newTexture->GetDimension();
    SetMipBias(newTexture->GetSettings().mipBias);
    SetUVScale(newTexture->GetUVScale());
}

void TexEnv::SetUVScale(Vector2f newScale) {
    uvScale = newScale;
    if (stVector) *stVector = {scale.x * uvScale.x, scale.y * uvScale.y, offset.x, offset.y};
}

void TexEnv::ResetTransform() {
    matrix.SetIdentity();
    matrixProperty = {};
    identityMatrix = true;
    scale = {1, 1};
    offset = {};
    SetUVScale(uvScale);
}

void TexEnv::SetScale(float x, float y) {
    bool isOne = std::abs(x - 1) <= 1e-6f && std::abs(y - 1) <= 1e-6f;
    scale = isOne ? Vector2f{1, 1} : Vector2f{x, y};
    matrix.m[0] = scale.x, matrix.m[5] = scale.y;
    if (!isOne) identityMatrix = false;
}

void TexEnv::SetOffset(float x, float y) {
    bool isZero = std::abs(x) <= 1e-6f && std::abs(y) <= 1e-6f;
    offset = isZero ? Vector2f{} : Vector2f{x, y};
    matrix.m[12] = offset.x, matrix.m[13] = offset.y;
    if (!isZero) identityMatrix = false;
}

void TexEnv::SetMatrix(const Matrix4x4f& newMatrix) {
    matrix = newMatrix;
    matrixProperty = {};
    identityMatrix = false;
}

TextureStageBinding TexEnv::PrepareBinding(int unit, FastPropertyName matrixOverride, const PropertySheet* values) {
    if (boundTextureID == TextureID::None) {
        boundTextureID = defaultTextureIDs[declaredDimension];
        if (dimension == kTexDimNone || dimension == kTexDimAny) dimension = kTexDim2D;
    }
    TextureStageBinding binding;
    binding.textureID = boundTextureID;
    binding.unit = unit;
    binding.mipBias = mipBias;
    binding.dimension = dimension;
    binding.texGen = texGenMode;

    FastPropertyName matrixName = matrixOverride.IsValid() ? matrixOverride : matrixProperty;
    binding.identityMatrix = identityMatrix && !matrixName.IsValid();
    const float* source = matrix.m;
    if (matrixName.IsValid()) {
        int count = 16;
        PropertySource where;
        source = (values ? *values : GetGlobalPropertySheet()).ResolveFloatArray(matrixName, count, where);
    }
    std::copy_n(source, 16, binding.matrix);
    if (uvScale != Vector2f{1, 1}) {
        for (int column = 0; column < 16; column += 4) {
            binding.matrix[column] *= uvScale.x;
            binding.matrix[column + 1] *= uvScale.y;
        }
        binding.identityMatrix = false;
    }
    return binding;
}
} // namespace ShadeWork
