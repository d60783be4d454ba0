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

/// A texture property of a sheet, also called its slot: the texture, its transformation and its sampling.
struct TexEnv : Labeled<MemLabel::Shader> {
    static constexpr Vector4f kNoTexelSize = {1, 1, 1, 1};

    TexEnv() = default;
    ~TexEnv();
    TexEnv(const TexEnv&) = delete;

    TextureDimension dimension = kTexDimNone;        // dimension of the bound texture
    TextureDimension declaredDimension = kTexDimAny; // dimension that the shader declares
    TextureID textureID = TextureID::None;           // the texture that was assigned
    TextureID boundTextureID = TextureID::None;      // the texture that is drawn with: a default if none was assigned
    BindableTexture* texture = nullptr;              // has this slot at bindingIndex of its list
    size_t bindingIndex = 0;
    PropertySheet* sheet = nullptr; // the sheet that holds this slot
    Vector4f* stVector = nullptr;   // the sheet's vector with the scale and offset for shaders, named with "_ST"
    Vector2f uvScale = {1, 1};      // below 1 if the image fills only a part of its texture
    float mipBias = 0;
    Matrix4x4f matrix;
    FastPropertyName matrixPropertyID; // if valid, a property that replaces the matrix
    Vector2f scale = {1, 1}, offset;
    bool identityMatrix = true;
    TexGenMode texGenMode = kTexGenNone;
    FastPropertyName defaultTextureName;
    FastPropertyName stName, texelSizeName; // names of the vectors that the sheet keeps for this slot

    /// Copies everything except `sheet` and `stVector`.
    void CopyFrom(const TexEnv& other);

    /// Binds a texture, which then updates the slot when it changes, and returns its texel size. Null empties the slot.
    /// If the dimension isn't the declared one, that is reported, but the texture is bound.
    Vector4f AssignTexture(BindableTexture* newTexture);
    /// AssignTexture for the device's own slots. Also sets a built-in vector to the texel size, unless its index is -1.
    Vector4f AssignBuiltinTexture(BindableTexture* newTexture, int texelSizeVector);
    /// Binds a texture that has no BindableTexture, and so never updates the slot.
    void SetTextureID(TextureID id, TextureDimension newDimension, Vector2f newUVScale);
    bool HasWrongDimension() const {
        return texture && declaredDimension != kTexDimAny && declaredDimension != dimension;
    }

    // For the texture. They notify the sheet's owner.
    void SetMipBias(float bias);
    void SetUVScale(Vector2f newScale);

    void ResetTransform();
    void SetScale(float x, float y);
    void SetOffset(float x, float y);
    void SetScaleOffsetComponent(int component, float value); // 0 and 1 are the scale, 2 and 3 the offset
    void SetMatrix(const Matrix4x4f& newMatrix);

    /// The binding for a draw call. A valid matrixOverride names a property that replaces the slot's own matrix.
    TextureStageBinding PrepareBinding(int unit, FastPropertyName matrixOverride, const PropertySheet* values);

private:
    void Detach();
    void UpdateSTVector();
    void UpdateMatrixScale();
    void UpdateMatrixOffset();
    void NotifyOwner();
};

const char* GetTextureDimensionName(TextureDimension dimension); // for messages

/// The textures that empty slots are drawn with, by declared dimension. Set by Runtime/Textures.
extern TextureID defaultTextureIDs[kTexDimAny + 1];
} // namespace ShadeWork
