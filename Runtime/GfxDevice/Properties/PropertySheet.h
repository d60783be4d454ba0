#pragma once
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"
#include "Runtime/GfxDevice/Properties/TexEnv.h"
#include "Runtime/Threads/ThreadSharedObject.h"
#include <map>

namespace ShadeWork {

/// Where a value was found.
enum PropertySource : int {
    kSourceSheet,
    kSourceGlobalSheet,
    kSourceBuiltin, // the graphics device's
    kSourceInvalidName,
    kSourceDefault, // nowhere
};

/// A material, as its sheet sees it: it hears when a texture changes the sheet behind its back.
class PropertySheetOwner {
public:
    virtual void OnPropertiesChanged() = 0;

protected:
    ~PropertySheetOwner() = default;
};

/// The values of shader properties. Each material has a sheet, and one is global: what a sheet lacks is looked up
/// there. Setters create what is absent; setting a value that is there allocates nothing.
class PropertySheet : public ThreadSharedObject, public Labeled<MemLabel::Shader> {
public:
    template <class T> using Map = std::map<FastPropertyName, T, std::less<FastPropertyName>,
                                            LabelAllocator<std::pair<const FastPropertyName, T>, MemLabel::Shader>>;
    PropertySheetOwner* owner = nullptr;

    PropertySheet() = default;
    PropertySheet(const PropertySheet& other); // without the owner
    void Clear();

    void SetFloat(FastPropertyName name, float value) { m_Floats[name] = value; }
    void SetVector(FastPropertyName name, const Vector4f& value) { m_Vectors[name] = value; }
    void SetVectorXYZW(FastPropertyName name, float x, float y, float z, float w) { SetVector(name, {x, y, z, w}); }
    void SetVectorComponent(FastPropertyName name, int component, float value);
    void SetFloatArray(FastPropertyName name, int count, const float* values);
    void SetMatrix(FastPropertyName name, const Matrix4x4f& matrix) { SetFloatArray(name, 16, matrix.m); }
    void SetBuffer(FastPropertyName name, GfxBufferID buffer) { m_Buffers[name] = buffer; }
    void AddColorProperty(FastPropertyName name); // marks a vector that materials convert between colour spaces

    // With a texture "_Tex", shaders get its scale and offset as "_Tex_ST", and its size as "_Tex_TexelSize".
    TexEnv& GetOrCreateTexEnv(FastPropertyName name);
    TexEnv& SetTexture(FastPropertyName name, BindableTexture* texture); // null: the slot's default
    TexEnv& SetTextureByID(FastPropertyName name, TextureID texture, TextureDimension dimension = kTexDim2D,
                           const Vector4f& texelSize = TexEnv::kNoTexelSize, Vector2f uvScale = {1, 1});
    void SetTextureWithScaleOffset(FastPropertyName name, BindableTexture* texture, Vector2f scale, Vector2f offset);
    void SetTextureScale(FastPropertyName name, Vector2f scale);
    void SetTextureOffset(FastPropertyName name, Vector2f offset);
    void SetTextureScaleOffsetComponent(FastPropertyName name, int component, float value);

    // Of this sheet alone. Find... gives null or nothing for what is absent, Get... gives zeros.
    const float* FindFloat(FastPropertyName name) const;
    const Vector4f* FindVector(FastPropertyName name) const;
    std::span<const float> GetFloatArray(FastPropertyName name) const;
    float GetFloat(FastPropertyName name) const;
    Vector4f GetVector(FastPropertyName name) const;
    GfxBufferID GetBuffer(FastPropertyName name) const;
    TexEnv* GetTexEnv(FastPropertyName name) const; // null when absent
    bool HasProperty(FastPropertyName name) const;
    bool IsColorProperty(FastPropertyName name) const;
    const Map<float>& GetFloats() const { return m_Floats; }
    const Map<Vector4f>& GetVectors() const { return m_Vectors; }
    const Map<TexEnv>& GetTexEnvs() const { return m_TexEnvs; }
    size_t GetRuntimeMemorySize() const; // an estimate, in bytes

    // Never null. Values of built-in names come from the device, then this sheet's, then the global sheet's.
    const float* ResolveFloat(FastPropertyName name, PropertySource& source) const;
    const Vector4f* ResolveVector(FastPropertyName name, PropertySource& source) const;
    /// count: how many are wanted; then how many there are to read. Shorter arrays don't count as found.
    const float* ResolveFloatArray(FastPropertyName name, int& count, PropertySource& source) const;
    const GfxBufferID* ResolveBuffer(FastPropertyName name, PropertySource& source) const;
    TexEnv* GetTexEnvAnyDimension(FastPropertyName name) const;
    float Resolve(const FloatPropertyRef& ref) const; // its literal, or its property
    ColorRGBAf Resolve(const VectorPropertyRef& ref) const;
    /// The device's slot, this sheet's or the global sheet's, whether or not it holds a texture. Null without one.
    const TexEnv* FindDeclaredTexEnv(FastPropertyName name) const;

private:
    void SetTexelSize(const TexEnv& texEnv, const Vector4f& texelSize);

    // Nothing is taken out before Clear: texture slots and display lists keep pointers to values.
    Map<float> m_Floats;
    Map<Vector4f> m_Vectors;
    Map<Vector<float, MemLabel::Shader>> m_Arrays;
    mutable Map<TexEnv> m_TexEnvs;
    Map<GfxBufferID> m_Buffers;
    Vector<FastPropertyName, MemLabel::Shader> m_ColorProperties;
};

PropertySheet& GetGlobalPropertySheet();

/// The slot that holds a texture of that dimension (kTexDimAny takes all): the device's, the sheet's, its default
/// texture, the global sheet's, or an empty one. Never null.
TexEnv* ResolveTexEnv(const PropertySheet* sheet, FastPropertyName name, TextureDimension dimension,
                      PropertySource& source);
} // namespace ShadeWork
