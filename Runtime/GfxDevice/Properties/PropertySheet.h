#pragma once
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"
#include "Runtime/GfxDevice/Properties/TexEnv.h"
#include "Runtime/Threads/ThreadSharedObject.h"
#include <map>

namespace ShadeWork {

/// Where a property's value was found.
enum PropertySource : int {
    kSourceSheet,
    kSourceGlobalSheet,
    kSourceBuiltin, // among the graphics device's values
    kSourceInvalidName,
    kSourceDefault, // the property isn't set
};

/// The interface of materials to their property sheet, which tells them when a texture has changed it.
class PropertySheetOwner {
public:
    virtual void OnPropertiesChanged() = 0;

protected:
    ~PropertySheetOwner() = default;
};

/// The values of shader properties. Each material has a sheet. Properties that it lacks are looked up in the global
/// sheet. Setters create absent properties, and don't allocate for existing ones.
class PropertySheet : public ThreadSharedObject, public Labeled<MemLabel::Shader> {
public:
    template <class T> using Map = std::map<FastPropertyName, T, std::less<FastPropertyName>,
                                            LabelAllocator<std::pair<const FastPropertyName, T>, MemLabel::Shader>>;
    PropertySheetOwner* owner = nullptr;

    PropertySheet() = default;
    PropertySheet(const PropertySheet& other); // leaves the owner null
    void Clear();

    void SetFloat(FastPropertyName name, float value) { m_Floats[name] = value; }
    void SetVector(FastPropertyName name, const Vector4f& value) { m_Vectors[name] = value; }
    void SetVectorXYZW(FastPropertyName name, float x, float y, float z, float w) { SetVector(name, {x, y, z, w}); }
    void SetVectorComponent(FastPropertyName name, int component, float value);
    void SetFloatArray(FastPropertyName name, int count, const float* values);
    void SetMatrix(FastPropertyName name, const Matrix4x4f& matrix) { SetFloatArray(name, 16, matrix.m); }
    void SetBuffer(FastPropertyName name, GfxBufferID buffer) { m_Buffers[name] = buffer; }
    void AddColorProperty(FastPropertyName name); // marks a vector that materials convert between colour spaces

    // For a texture "_Tex", shaders also get its scale and offset as "_Tex_ST", and its size as "_Tex_TexelSize".
    TexEnv& GetOrCreateTexEnv(FastPropertyName name);
    TexEnv& SetTexture(FastPropertyName name, BindableTexture* texture); // null selects the slot's default texture
    TexEnv& SetTextureByID(FastPropertyName name, TextureID texture, TextureDimension dimension = kTexDim2D,
                           const Vector4f& texelSize = TexEnv::kNoTexelSize, Vector2f uvScale = {1, 1});
    void SetTextureWithScaleOffset(FastPropertyName name, BindableTexture* texture, Vector2f scale, Vector2f offset);
    void SetTextureScale(FastPropertyName name, Vector2f scale);
    void SetTextureOffset(FastPropertyName name, Vector2f offset);
    void SetTextureScaleOffsetComponent(FastPropertyName name, int component, float value);

    // Values of this sheet only. For absent properties, Find... returns null, and Get... zeros or an empty span.
    const float* FindFloat(FastPropertyName name) const;
    const Vector4f* FindVector(FastPropertyName name) const;
    std::span<const float> GetFloatArray(FastPropertyName name) const;
    float GetFloat(FastPropertyName name) const;
    Vector4f GetVector(FastPropertyName name) const;
    GfxBufferID GetBuffer(FastPropertyName name) const;
    TexEnv* GetTexEnv(FastPropertyName name) const; // null if absent
    bool HasProperty(FastPropertyName name) const;
    bool IsColorProperty(FastPropertyName name) const;
    const Map<float>& GetFloats() const { return m_Floats; }
    const Map<Vector4f>& GetVectors() const { return m_Vectors; }
    const Map<TexEnv>& GetTexEnvs() const { return m_TexEnvs; }
    size_t GetRuntimeMemorySize() const; // an estimate, in bytes

    // The value that a shader reads, never null: the device's for a built-in name, else this sheet's, else the global
    // sheet's, else a default.
    const float* ResolveFloat(FastPropertyName name, PropertySource& source) const;
    const Vector4f* ResolveVector(FastPropertyName name, PropertySource& source) const;
    /// `count` is the wanted number of floats, and becomes the number that may be read. If 16 or fewer are wanted,
    /// shorter arrays are skipped.
    const float* ResolveFloatArray(FastPropertyName name, int& count, PropertySource& source) const;
    const GfxBufferID* ResolveBuffer(FastPropertyName name, PropertySource& source) const;
    TexEnv* GetTexEnvAnyDimension(FastPropertyName name) const;
    float Resolve(const FloatPropertyRef& ref) const;
    ColorRGBAf Resolve(const VectorPropertyRef& ref) const;
    /// The texture slot of that name, even if it is empty: the device's, else this sheet's, else the global sheet's.
    /// Null if there is none.
    const TexEnv* FindDeclaredTexEnv(FastPropertyName name) const;

private:
    void SetTexelSize(const TexEnv& texEnv, const Vector4f& texelSize);

    // Properties are removed only by Clear, since texture slots and display lists keep pointers to their values.
    Map<float> m_Floats;
    Map<Vector4f> m_Vectors;
    Map<Vector<float, MemLabel::Shader>> m_Arrays;
    mutable Map<TexEnv> m_TexEnvs;
    Map<GfxBufferID> m_Buffers;
    Vector<FastPropertyName, MemLabel::Shader> m_ColorProperties;
};

PropertySheet& GetGlobalPropertySheet();

/// Finds a texture of that dimension, or of any with kTexDimAny: the device's, else the sheet's, else the default
/// texture of the sheet's slot, else the global sheet's, else an empty slot. Never returns null.
TexEnv* ResolveTexEnv(const PropertySheet* sheet, FastPropertyName name, TextureDimension dimension,
                      PropertySource& source);
} // namespace ShadeWork
