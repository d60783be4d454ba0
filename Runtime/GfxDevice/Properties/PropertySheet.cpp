#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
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

static TexEnv* GetBuiltinTexEnv(FastPropertyName name) {
    if (name.GetTag() != FastPropertyName::kBuiltinTexture) return nullptr;
    return &GetGfxDevice().GetBuiltinParamValues().texEnvs[name.GetBuiltinIndex()];
}

static Vector4f* GetBuiltinVector(FastPropertyName name) {
    if (name.GetTag() != FastPropertyName::kBuiltinVector) return nullptr;
    return &GetGfxDevice().GetBuiltinParamValues().vectors[name.GetBuiltinIndex()];
}

PropertySheet::PropertySheet(const PropertySheet& other)
    : ThreadSharedObject(other),
      m_Floats(other.m_Floats),
      m_Vectors(other.m_Vectors),
      m_Arrays(other.m_Arrays),
      m_Buffers(other.m_Buffers),
      m_ColorProperties(other.m_ColorProperties) {
    for (const auto& [name, source] : other.m_TexEnvs) {
        TexEnv& texEnv = m_TexEnvs[name];
        texEnv.CopyFrom(source);
        texEnv.sheet = this;
        texEnv.stVector = &m_Vectors[texEnv.stName];
    }
}

void PropertySheet::Clear() {
    m_TexEnvs.clear();
    m_Floats.clear();
    m_Vectors.clear();
    m_Arrays.clear();
    m_Buffers.clear();
    m_ColorProperties.clear();
}

// Setting

void PropertySheet::SetVectorComponent(FastPropertyName name, int component, float value) {
    m_Vectors[name][component] = value;
}

void PropertySheet::SetFloatArray(FastPropertyName name, int count, const float* values) {
    m_Arrays[name].assign(values, values + count);
}

void PropertySheet::AddColorProperty(FastPropertyName name) {
    if (!IsColorProperty(name)) m_ColorProperties.push_back(name);
}

TexEnv& PropertySheet::GetOrCreateTexEnv(FastPropertyName name) {
    auto [place, isNew] = m_TexEnvs.try_emplace(name);
    TexEnv& texEnv = place->second;
    if (!isNew) return texEnv;
    const std::string text = name.GetName();
    texEnv.sheet = this;
    texEnv.stName.Init(text + "_ST"); // never a built-in name, while some of the texel sizes are
    texEnv.stVector = &m_Vectors.try_emplace(texEnv.stName, Vector4f{1, 1, 0, 0}).first->second;
    texEnv.texelSizeName.Init(text + "_TexelSize");
    if (!texEnv.texelSizeName.IsBuiltin()) m_Vectors.try_emplace(texEnv.texelSizeName, TexEnv::kNoTexelSize);
    return texEnv;
}

void PropertySheet::SetTexelSize(const TexEnv& texEnv, const Vector4f& texelSize) {
    Vector4f* builtin = GetBuiltinVector(texEnv.texelSizeName);
    (builtin ? *builtin : m_Vectors[texEnv.texelSizeName]) = texelSize;
}

TexEnv& PropertySheet::SetTexture(FastPropertyName name, BindableTexture* texture) {
    TexEnv& texEnv = GetOrCreateTexEnv(name);
    SetTexelSize(texEnv, texEnv.AssignTexture(texture));
    if (texEnv.HasWrongDimension())
        ReportError("Error assigning %s texture to %s texture property '%s': Dimensions must match",
                    GetTextureDimensionName(texEnv.dimension), GetTextureDimensionName(texEnv.declaredDimension),
                    name.GetName());
    return texEnv;
}

TexEnv& PropertySheet::SetTextureByID(FastPropertyName name, TextureID texture, TextureDimension dimension,
                                      const Vector4f& texelSize, Vector2f uvScale) {
    TexEnv& texEnv = GetOrCreateTexEnv(name);
    texEnv.SetTextureID(texture, dimension, uvScale);
    SetTexelSize(texEnv, texture == TextureID::None ? TexEnv::kNoTexelSize : texelSize);
    return texEnv;
}

void PropertySheet::SetTextureWithScaleOffset(FastPropertyName name, BindableTexture* texture, Vector2f scale,
                                              Vector2f offset) {
    TexEnv& texEnv = SetTexture(name, texture);
    texEnv.SetOffset(offset.x, offset.y);
    texEnv.SetScale(scale.x, scale.y);
}

void PropertySheet::SetTextureScale(FastPropertyName name, Vector2f scale) {
    GetOrCreateTexEnv(name).SetScale(scale.x, scale.y);
}
void PropertySheet::SetTextureOffset(FastPropertyName name, Vector2f offset) {
    GetOrCreateTexEnv(name).SetOffset(offset.x, offset.y);
}
void PropertySheet::SetTextureScaleOffsetComponent(FastPropertyName name, int component, float value) {
    GetOrCreateTexEnv(name).SetScaleOffsetComponent(component, value);
}

// Getting

const float* PropertySheet::FindFloat(FastPropertyName name) const { return FindValue(m_Floats, name); }
const Vector4f* PropertySheet::FindVector(FastPropertyName name) const { return FindValue(m_Vectors, name); }
TexEnv* PropertySheet::GetTexEnv(FastPropertyName name) const { return FindValue(m_TexEnvs, name); }

template <class Value> static Value OrZero(const Value* value) { return value ? *value : Value{}; }
float PropertySheet::GetFloat(FastPropertyName name) const { return OrZero(FindFloat(name)); }
Vector4f PropertySheet::GetVector(FastPropertyName name) const { return OrZero(FindVector(name)); }
GfxBufferID PropertySheet::GetBuffer(FastPropertyName name) const { return OrZero(FindValue(m_Buffers, name)); }

std::span<const float> PropertySheet::GetFloatArray(FastPropertyName name) const {
    auto* values = FindValue(m_Arrays, name);
    return values ? std::span(*values) : std::span<const float>();
}

bool PropertySheet::HasProperty(FastPropertyName name) const {
    return m_Floats.contains(name) || m_Vectors.contains(name) || m_Arrays.contains(name) || m_TexEnvs.contains(name) ||
           m_Buffers.contains(name);
}

bool PropertySheet::IsColorProperty(FastPropertyName name) const {
    return std::ranges::find(m_ColorProperties, name) != m_ColorProperties.end();
}

size_t PropertySheet::GetRuntimeMemorySize() const {
    // Bytes per sheet and per entry, with the entry's name.
    constexpr size_t kSheetBytes = 344, kFloatBytes = 8, kVectorBytes = 20, kHandleBytes = 12, kTextureBytes = 28;
    size_t size = kSheetBytes + kFloatBytes * (m_Floats.size() + m_ColorProperties.size()) +
                  kVectorBytes * m_Vectors.size() + kHandleBytes * (m_Arrays.size() + m_Buffers.size()) +
                  kTextureBytes * m_TexEnvs.size();
    for (const auto& [name, values] : m_Arrays) size += values.size();
    return size;
}

// Resolving

const float* PropertySheet::ResolveFloat(FastPropertyName name, PropertySource& source) const {
    static constexpr float kZero = 0;
    source = kSourceBuiltin;
    if (const Vector4f* builtin = GetBuiltinVector(name)) return &builtin->x;
    source = kSourceSheet;
    if (auto* value = FindFloat(name)) return value;
    source = kSourceGlobalSheet;
    if (auto* value = GetGlobalPropertySheet().FindFloat(name)) return value;
    source = name.IsValid() ? kSourceDefault : kSourceInvalidName;
    return &kZero;
}

const Vector4f* PropertySheet::ResolveVector(FastPropertyName name, PropertySource& source) const {
    static constexpr Vector4f kZero;
    source = kSourceBuiltin;
    if (const Vector4f* builtin = GetBuiltinVector(name)) return builtin;
    source = kSourceSheet;
    if (auto* value = FindVector(name)) return value;
    source = kSourceGlobalSheet;
    if (auto* value = GetGlobalPropertySheet().FindVector(name)) return value;
    source = name.IsValid() ? kSourceDefault : kSourceInvalidName;
    return &kZero;
}

float PropertySheet::Resolve(const FloatPropertyRef& ref) const {
    PropertySource source;
    return ref.name.IsValid() ? *ResolveFloat(ref.name, source) : ref.value;
}

ColorRGBAf PropertySheet::Resolve(const VectorPropertyRef& ref) const {
    if (!ref.name.IsValid()) return {Resolve(ref.x), Resolve(ref.y), Resolve(ref.z), Resolve(ref.w)};
    PropertySource source;
    const Vector4f& value = *ResolveVector(ref.name, source);
    return {value.x, value.y, value.z, value.w};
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

TexEnv* PropertySheet::GetTexEnvAnyDimension(FastPropertyName name) const {
    PropertySource source;
    return ResolveTexEnv(this, name, kTexDimAny, source);
}

const TexEnv* PropertySheet::FindDeclaredTexEnv(FastPropertyName name) const {
    if (const TexEnv* builtin = GetBuiltinTexEnv(name)) return builtin;
    const TexEnv* own = GetTexEnv(name);
    return own ? own : GetGlobalPropertySheet().GetTexEnv(name);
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
        if (TexEnv* texEnv = GetBuiltinTexEnv(own->defaultTextureName); matches(texEnv)) return texEnv;
        source = kSourceGlobalSheet;
        if (TexEnv* texEnv = GetGlobalPropertySheet().GetTexEnv(own->defaultTextureName); matches(texEnv))
            return texEnv;
    }
    source = kSourceGlobalSheet;
    if (TexEnv* texEnv = GetGlobalPropertySheet().GetTexEnv(name); matches(texEnv)) return texEnv;

    static TexEnv s_Empty[kTexDimAny + 1];
    source = kSourceDefault;
    s_Empty[dimension].boundTextureID = defaultTextureIDs[dimension]; // it changes when the engine restarts
    s_Empty[dimension].dimension = s_Empty[dimension].declaredDimension = dimension;
    if (dimension == kTexDimNone || dimension == kTexDimAny) s_Empty[dimension].dimension = kTexDim2D;
    return &s_Empty[dimension];
}
} // namespace ShadeWork
