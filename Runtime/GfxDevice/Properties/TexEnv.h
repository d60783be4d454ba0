#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/GfxDevice/TextureStageBinding.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"

class Texture;

namespace ShadeWork {
class PropertySheet;

/// One texture property of a sheet: the texture, and how to read it.
struct TexEnv : Labeled<MemLabel::Shader> {
    TexEnv() = default;
    ~TexEnv();
    TexEnv(const TexEnv&) = delete;

    TextureDimension dimension = kTexDimNone;        // of the texture that is bound
    TextureDimension declaredDimension = kTexDimAny; // what the shader asked for
    TextureID textureID = TextureID::None;           // what was assigned
    TextureID boundTextureID = TextureID::None;      // what is used: a default when nothing was assigned
    Texture* texture = nullptr;                      // knows this slot, at bindingIndex of its list
    size_t bindingIndex = 0;
    PropertySheet* sheet = nullptr; // that it belongs to
    Vector4f* stVector = nullptr;   // the shader's scale and offset, "_ST"
    Vector2f uvScale = {1, 1};      // of images that fill only a part of their texture
    float mipBias = 0;
    Matrix4x4f matrix;
    FastPropertyName matrixProperty; // takes the matrix's place
    Vector2f scale = {1, 1}, offset;
    bool identityMatrix = true;
    TexGenMode texGenMode = kTexGenNone;
    FastPropertyName defaultTexture;
    FastPropertyName texelSizeName; // where shaders read how large the texture is

    /// Null empties the slot. From now on the texture tells it of changes.
    void SetTexture(Texture* newTexture);
    void SetMipBias(float bias) { mipBias = bias; }
    void SetUVScale(Vector2f newScale);

    void ResetTransform();
    void SetScale(float x, float y);
    void SetOffset(float x, float y);
    void SetMatrix(const Matrix4x4f& newMatrix);

    /// matrixOverride: a property that takes the place of the slot's own matrix.
    TextureStageBinding PrepareBinding(int unit, FastPropertyName matrixOverride, const PropertySheet* values);
};

/// What an empty slot shows, by dimension. The textures' room fills it.
extern TextureID defaultTextureIDs[kTexDimAny + 1];
} // namespace ShadeWork
