#pragma once
#include "Runtime/GfxDevice/Properties/TexEnv.h"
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

/// The values of shader properties. Each material has a sheet, and one is global: what a sheet lacks is looked up
/// there.
class PropertySheet : public Labeled<MemLabel::Shader> {
public:
    PropertySheet() = default;
    PropertySheet(const PropertySheet&) = delete;

    void SetFloat(FastPropertyName name, float value) { m_Floats[name] = value; }
    void SetVector(FastPropertyName name, const Vector4f& value) { m_Vectors[name] = value; }
    void SetFloatArray(FastPropertyName name, int count, const float* values); // a matrix has 16
    void SetBuffer(FastPropertyName name, GfxBufferID buffer) { m_Buffers[name] = buffer; }
    TexEnv& SetTexture(FastPropertyName name, Texture* texture); // shaders also get its size, as "..._TexelSize"
    TexEnv& SetTextureByID(FastPropertyName name, TextureID texture, TextureDimension dimension = kTexDim2D);

    // Never null. Values of built-in names come from the device, then this sheet's, then the global sheet's.
    const float* ResolveFloat(FastPropertyName name, PropertySource& source) const;
    const Vector4f* ResolveVector(FastPropertyName name, PropertySource& source) const;
    /// count: how many are wanted; then how many there are to read. Shorter arrays don't count as found.
    const float* ResolveFloatArray(FastPropertyName name, int& count, PropertySource& source) const;
    const GfxBufferID* ResolveBuffer(FastPropertyName name, PropertySource& source) const;

    TexEnv* GetTexEnv(FastPropertyName name) const; // null when this sheet has none
    TexEnv* GetTexEnvAnyDimension(FastPropertyName name) const;

private:
    template <class T> using Map = std::map<FastPropertyName, T, std::less<FastPropertyName>,
                                            LabelAllocator<std::pair<const FastPropertyName, T>, MemLabel::Shader>>;
    // Nothing is ever taken out: display lists keep pointers to values.
    Map<float> m_Floats;
    Map<Vector4f> m_Vectors;
    Map<Vector<float, MemLabel::Shader>> m_Arrays;
    mutable Map<TexEnv> m_TexEnvs;
    Map<GfxBufferID> m_Buffers;
};

PropertySheet& GetGlobalPropertySheet();

/// The slot that holds a texture of that dimension (kTexDimAny takes all): the device's, the sheet's, its default
/// texture, the global sheet's, or an empty one. Never null.
TexEnv* ResolveTexEnv(const PropertySheet* sheet, FastPropertyName name, TextureDimension dimension,
                      PropertySource& source);
} // namespace ShadeWork
