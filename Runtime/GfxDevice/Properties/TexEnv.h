#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/FixedFunction/TextureStageBinding.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"

class BindableTexture;

namespace ShadeWork {
class PropertySheet;

/// One texture property of a sheet: the texture, and how to read it.
struct TexEnv : Labeled<MemLabel::Shader> {
    static constexpr Vector4f kNoTexelSize = {1, 1, 1, 1};

    TexEnv() = default;
    ~TexEnv();
    TexEnv(const TexEnv&) = delete;

    TextureDimension dimension = kTexDimNone;        // of the texture that is bound
    TextureDimension declaredDimension = kTexDimAny; // what the shader asked for
    TextureID textureID = TextureID::None;           // what was assigned
    TextureID boundTextureID = TextureID::None;      // what is used: a default when nothing was assigned
    BindableTexture* texture = nullptr;              // knows this slot, at bindingIndex of its list
    size_t bindingIndex = 0;
    PropertySheet* sheet = nullptr; // that it belongs to
    Vector4f* stVector = nullptr;   // the shader's scale and offset, "_ST"
    Vector2f uvScale = {1, 1};      // of images that fill only a part of their texture
    float mipBias = 0;
    Matrix4x4f matrix;
    FastPropertyName matrixPropertyID; // takes the matrix's place
    Vector2f scale = {1, 1}, offset;
    bool identityMatrix = true;
    TexGenMode texGenMode = kTexGenNone;
    FastPropertyName defaultTextureName;
    FastPropertyName stName, texelSizeName; // the vectors that its sheet derives from it

    /// Takes all but the other's sheet and vector.
    void CopyFrom(const TexEnv& other);

    /// Null empties the slot. From now on the texture tells it of changes. Returns the texture's texel size. A texture
    /// of another dimension than the declared one is reported, and bound all the same.
    Vector4f AssignTexture(BindableTexture* newTexture);
    /// For the device's own slots: the texel size goes into that built-in vector, unless the index is -1.
    Vector4f AssignBuiltinTexture(BindableTexture* newTexture, int texelSizeVector);
    void SetTextureID(TextureID id, TextureDimension newDimension, Vector2f newUVScale); // without a texture object
    bool HasWrongDimension() const {
        return texture && declaredDimension != kTexDimAny && declaredDimension != dimension;
    }

    // For its texture. The sheet's owner hears of these.
    void SetMipBias(float bias);
    void SetUVScale(Vector2f newScale);

    void ResetTransform();
    void SetScale(float x, float y);
    void SetOffset(float x, float y);
    void SetScaleOffsetComponent(int component, float value); // scale x and y, then offset x and y
    void SetMatrix(const Matrix4x4f& newMatrix);

    /// matrixOverride: a property that takes the place of the slot's own matrix.
    TextureStageBinding PrepareBinding(int unit, FastPropertyName matrixOverride, const PropertySheet* values);

private:
    void Detach();
    void UpdateSTVector();
    void UpdateMatrixScale();
    void UpdateMatrixOffset();
    void NotifyOwner();
};

const char* GetTextureDimensionName(TextureDimension dimension); // for messages

/// What an empty slot shows, by dimension. The textures' room fills it.
extern TextureID defaultTextureIDs[kTexDimAny + 1];
} // namespace ShadeWork
