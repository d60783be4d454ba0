#include "Runtime/GfxDevice/Properties/TexEnv.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/BindableTexture.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include <algorithm>
#include <cmath>

namespace ShadeWork {
static constexpr float kIdentityTolerance = 1e-6f; // scales this close to 1, and offsets this close to 0, are ignored

TextureID defaultTextureIDs[kTexDimAny + 1] = {};

const char* GetTextureDimensionName(TextureDimension dimension) {
    static constexpr const char* kNames[] = {"NONE", "1D", "2D", "3D", "cubemap", "any"};
    return kNames[dimension];
}

TexEnv::~TexEnv() { Detach(); }

void TexEnv::Detach() {
    if (texture) texture->DetachPropertyBinding(*this);
}

void TexEnv::CopyFrom(const TexEnv& other) {
    Detach();
    if (other.texture) other.texture->AttachPropertyBinding(*this);
    dimension = other.dimension;
    declaredDimension = other.declaredDimension;
    textureID = other.textureID;
    boundTextureID = other.boundTextureID;
    uvScale = other.uvScale;
    mipBias = other.mipBias;
    matrix = other.matrix;
    matrixPropertyID = other.matrixPropertyID;
    scale = other.scale;
    offset = other.offset;
    identityMatrix = other.identityMatrix;
    texGenMode = other.texGenMode;
    defaultTextureName = other.defaultTextureName;
    stName = other.stName;
    texelSizeName = other.texelSizeName;
}

static TextureID FindDefaultTextureID(FastPropertyName name) {
    const TexEnv* slot = name.IsValid() ? GetGlobalPropertySheet().FindDeclaredTexEnv(name) : nullptr;
    return slot ? slot->boundTextureID : TextureID::None;
}

void TexEnv::SetTextureID(TextureID id, TextureDimension newDimension, Vector2f newUVScale) {
    Detach();
    textureID = id;
    boundTextureID = id != TextureID::None ? id : FindDefaultTextureID(defaultTextureName);
    dimension = newDimension;
    mipBias = 0;
    uvScale = newUVScale;
    UpdateSTVector();
}

Vector4f TexEnv::AssignTexture(BindableTexture* newTexture) {
    if (!newTexture) {
        SetTextureID(TextureID::None, kTexDimNone, {1, 1});
        return kNoTexelSize;
    }
    const BindableTexture::Binding binding = newTexture->GetBinding();
    SetTextureID(binding.id, binding.dimension, binding.uvScale);
    mipBias = binding.mipBias;
    newTexture->AttachPropertyBinding(*this);
    if (HasWrongDimension())
        ReportError("Error assigning %s texture to %s texture property: Dimensions must match",
                    GetTextureDimensionName(dimension), GetTextureDimensionName(declaredDimension));
    return binding.texelSize;
}

Vector4f TexEnv::AssignBuiltinTexture(BindableTexture* newTexture, int texelSizeVector) {
    const Vector4f texelSize = AssignTexture(newTexture);
    if (texelSizeVector != -1) GetGfxDevice().GetBuiltinParamValues().vectors[texelSizeVector] = texelSize;
    return texelSize;
}

void TexEnv::UpdateSTVector() {
    if (stVector) *stVector = {scale.x * uvScale.x, scale.y * uvScale.y, offset.x, offset.y};
}

void TexEnv::UpdateMatrixScale() {
    matrix.Get(0, 0) = scale.x;
    matrix.Get(1, 1) = scale.y;
}

void TexEnv::UpdateMatrixOffset() {
    matrix.Get(0, 3) = offset.x;
    matrix.Get(1, 3) = offset.y;
}

void TexEnv::NotifyOwner() {
    if (sheet && sheet->owner) sheet->owner->OnPropertiesChanged();
}

void TexEnv::SetMipBias(float bias) {
    mipBias = bias;
    NotifyOwner();
}

void TexEnv::SetUVScale(Vector2f newScale) {
    uvScale = newScale;
    UpdateSTVector();
    NotifyOwner();
}

void TexEnv::ResetTransform() {
    matrix.SetIdentity();
    matrixPropertyID = {};
    identityMatrix = true;
    scale = {1, 1};
    offset = {};
    UpdateSTVector();
}

void TexEnv::SetScale(float x, float y) {
    bool isOne = std::abs(x - 1) <= kIdentityTolerance && std::abs(y - 1) <= kIdentityTolerance;
    scale = isOne ? Vector2f{1, 1} : Vector2f{x, y};
    UpdateMatrixScale();
    if (!isOne) identityMatrix = false;
    UpdateSTVector();
}

void TexEnv::SetOffset(float x, float y) {
    bool isZero = std::abs(x) <= kIdentityTolerance && std::abs(y) <= kIdentityTolerance;
    offset = isZero ? Vector2f{} : Vector2f{x, y};
    UpdateMatrixOffset();
    if (!isZero) identityMatrix = false;
    UpdateSTVector();
}

void TexEnv::SetScaleOffsetComponent(int component, float value) {
    float* const components[] = {&scale.x, &scale.y, &offset.x, &offset.y};
    *components[component] = value;
    UpdateMatrixScale();
    UpdateMatrixOffset();
    identityMatrix = false;
    UpdateSTVector();
}

void TexEnv::SetMatrix(const Matrix4x4f& newMatrix) {
    matrix = newMatrix;
    matrixPropertyID = {};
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

    FastPropertyName matrixName = matrixOverride.IsValid() ? matrixOverride : matrixPropertyID;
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
