#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Textures/Texture.h"
#include <algorithm>
#include <string>

namespace ShadeWork {
PropertySheet& GetGlobalPropertySheet() {
    static PropertySheet s_Global;
    return s_Global;
}

template <class Map> static auto* FindValue(Map& map, FastPropertyName name) {
    auto found = map.find(name);
    return found == map.end() ? nullptr : &found->second;
}

void PropertySheet::SetFloatArray(FastPropertyName name, int count, const float* values) {
    m_Arrays[name].assign(values, values + count);
}

TexEnv& PropertySheet::SetTexture(FastPropertyName name, Texture* texture) {
    TexEnv& texEnv = m_TexEnvs[name];
    texEnv.sheet = this;
    texEnv.SetTexture(texture);
    if (!texture) return texEnv;
    if (!texEnv.texelSizeName.IsValid()) texEnv.texelSizeName.Init(std::string(name.GetName()) + "_TexelSize");
    const FastPropertyName sizeName = texEnv.texelSizeName;
    Vector4f& size = sizeName.IsBuiltin() ? GetGfxDevice().GetBuiltinParamValues().vectors[sizeName.GetBuiltinIndex()]
                                          : m_Vectors[sizeName];
    size = texture->GetTexelSizeVector();
    return texEnv;
}

TexEnv& PropertySheet::SetTextureByID(FastPropertyName name, TextureID texture, TextureDimension dimension) {
    TexEnv& texEnv = m_TexEnvs[name];
    texEnv.sheet = this;
    texEnv.SetTexture(nullptr);
    texEnv.textureID = texEnv.boundTextureID = texture;
    texEnv.dimension = dimension;
    return texEnv;
}

const float* PropertySheet::ResolveFloat(FastPropertyName name, PropertySource& source) const {
    static constexpr float kZero = 0;
    if (name.IsBuiltin()) return &ResolveVector(name, source)->x;
    source = kSourceSheet;
    if (auto* value = FindValue(m_Floats, name)) return value;
    source = kSourceGlobalSheet;
    if (auto* value = FindValue(GetGlobalPropertySheet().m_Floats, name)) return value;
    source = name.IsValid() ? kSourceDefault : kSourceInvalidName;
    return &kZero;
}

const Vector4f* PropertySheet::ResolveVector(FastPropertyName name, PropertySource& source) const {
    static constexpr Vector4f kZero;
    source = kSourceBuiltin;
    if (name.IsBuiltin()) return &GetGfxDevice().GetBuiltinParamValues().vectors[name.GetBuiltinIndex()];
    source = kSourceSheet;
    if (auto* value = FindValue(m_Vectors, name)) return value;
    source = kSourceGlobalSheet;
    if (auto* value = FindValue(GetGlobalPropertySheet().m_Vectors, name)) return value;
    source = name.IsValid() ? kSourceDefault : kSourceInvalidName;
    return &kZero;
}

const float* PropertySheet::ResolveFloatArray(FastPropertyName name, int& count, PropertySource& source) const {
    static const Matrix4x4f kIdentity;
    int wanted = count;
    auto find = [&](const PropertySheet& sheet) -> const float* {
        auto* values = FindValue(sheet.m_Arrays, name);
        if (!values || (wanted <= 16 && int(values->size()) < wanted)) return nullptr;
        count = std::min(int(values->size()), wanted);
        return values->data();
    };
    count = std::min(wanted, 16);
    source = kSourceBuiltin;
    if (name.GetTag() == FastPropertyName::kBuiltinMatrix)
        return GetGfxDevice().GetBuiltinParamValues().matrices[name.GetBuiltinIndex()].m;
    source = kSourceSheet;
    if (const float* values = find(*this)) return values;
    source = kSourceGlobalSheet;
    if (const float* values = find(GetGlobalPropertySheet())) return values;
    source = name.IsValid() ? kSourceDefault : kSourceInvalidName;
    return kIdentity.m;
}

const GfxBufferID* PropertySheet::ResolveBuffer(FastPropertyName name, PropertySource& source) const {
    static constexpr GfxBufferID kNone = GfxBufferID::None;
    source = kSourceSheet;
    if (auto* buffer = FindValue(m_Buffers, name); buffer && *buffer != kNone) return buffer;
    source = kSourceGlobalSheet;
    if (auto* buffer = FindValue(GetGlobalPropertySheet().m_Buffers, name); buffer && *buffer != kNone) return buffer;
    source = name.IsValid() ? kSourceDefault : kSourceInvalidName;
    return &kNone;
}

TexEnv* PropertySheet::GetTexEnv(FastPropertyName name) const { return FindValue(m_TexEnvs, name); }
TexEnv* PropertySheet::GetTexEnvAnyDimension(FastPropertyName name) const {
    PropertySource source;
    return ResolveTexEnv(this, name, kTexDimAny, source);
}

static TexEnv* GetBuiltinTexEnv(FastPropertyName name) {
    if (name.GetTag() != FastPropertyName::kBuiltinTexture) return nullptr;
    return &GetGfxDevice().GetBuiltinParamValues().texEnvs[name.GetBuiltinIndex()];
}

TexEnv* ResolveTexEnv(const PropertySheet* sheet, FastPropertyName name, TextureDimension dimension,
                      PropertySource& source) {
    auto matches = [dimension](TexEnv* texEnv) {
        return texEnv && texEnv->textureID != TextureID::None &&
               (dimension == kTexDimAny || texEnv->dimension == dimension);
    };
    source = kSourceBuiltin;
    if (TexEnv* texEnv = GetBuiltinTexEnv(name); matches(texEnv)) return texEnv;
    if (TexEnv* own = sheet ? sheet->GetTexEnv(name) : nullptr) {
        source = kSourceSheet;
        if (matches(own)) return own;
        source = kSourceBuiltin;
        if (TexEnv* texEnv = GetBuiltinTexEnv(own->defaultTexture); matches(texEnv)) return texEnv;
        source = kSourceGlobalSheet;
        if (TexEnv* texEnv = GetGlobalPropertySheet().GetTexEnv(own->defaultTexture); matches(texEnv)) return texEnv;
    }
    source = kSourceGlobalSheet;
    if (TexEnv* texEnv = GetGlobalPropertySheet().GetTexEnv(name); matches(texEnv)) return texEnv;

    static TexEnv s_Empty[kTexDimAny + 1];
    source = kSourceDefault;
    s_Empty[dimension].dimension = s_Empty[dimension].declaredDimension = dimension;
    return &s_Empty[dimension];
}
} // namespace ShadeWork
