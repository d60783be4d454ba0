// A material's values: the saved ones, and the sheet that is built from them.
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Textures/Texture.h"
#include <bit>
#include <cassert>

using namespace ShadeWork;

static Vector4f ToSheetValue(const PropertySheet& sheet, FastPropertyName name, const ColorRGBAf& color) {
    return std::bit_cast<Vector4f>(sheet.IsColorProperty(name) ? GammaToActiveColorSpace(color) : color);
}

// The sheet

PropertySheet* Material::GetProperties() {
    if (!m_Properties) BuildProperties();
    return m_Properties.get();
}

void Material::AdoptProperties(CountedRef<PropertySheet> sheet) {
    if (m_Properties) m_Properties->owner = nullptr; // others may hold the sheet too
    m_Properties = std::move(sheet);
    if (m_Properties) m_Properties->owner = this;
    OnPropertiesChanged();
}

void Material::InvalidateProperties() { AdoptProperties(nullptr); }

void Material::BuildProperties() {
    assert(IsMainThread());
    Shader* shader = GetShader();
    if (shader) shader->EnsureParsed(); // a shader may wake after its materials
    const RuntimeShader* runtime = shader ? shader->GetRuntimeShader() : nullptr;
    if (!runtime) return InvalidateProperties();

    AddMissingDefaults(*runtime->defaultProperties);
    CountedRef<PropertySheet> sheet = runtime->CreatePropertySheet();
    ApplySavedProperties(*sheet);
    AdoptProperties(std::move(sheet));
    UpdateCachedShaderState();
}

void Material::AddMissingDefaults(const PropertySheet& defaults) {
    auto add = [](auto& map, FastPropertyName name, const auto& value) {
        if (!SavedProperties::Find(map, name)) map.try_emplace({name.GetName(), name}, value);
    };
    auto isDerivedFromTexture = [&](FastPropertyName name) {
        return std::ranges::any_of(defaults.GetTexEnvs(), [name](const auto& entry) {
            return entry.second.stName == name || entry.second.texelSizeName == name;
        });
    };
    for (const auto& [name, value] : defaults.GetFloats()) add(m_SavedProperties.floats, name, value);
    for (const auto& [name, value] : defaults.GetVectors())
        if (!isDerivedFromTexture(name)) add(m_SavedProperties.colors, name, std::bit_cast<ColorRGBAf>(value));
    for (const auto& [name, slot] : defaults.GetTexEnvs())
        add(m_SavedProperties.textures, name, SavedProperties::TextureSlot{.scale = slot.scale, .offset = slot.offset});
}

/// Properties that the shader doesn't declare stay saved, for the next shader.
void Material::ApplySavedProperties(PropertySheet& sheet) const {
    for (const auto& [key, value] : m_SavedProperties.floats)
        if (sheet.FindFloat(key.GetID())) sheet.SetFloat(key.GetID(), value);
    for (const auto& [key, color] : m_SavedProperties.colors)
        if (sheet.FindVector(key.GetID())) sheet.SetVector(key.GetID(), ToSheetValue(sheet, key.GetID(), color));
    for (const auto& [key, slot] : m_SavedProperties.textures)
        if (sheet.GetTexEnv(key.GetID()))
            sheet.SetTextureWithScaleOffset(key.GetID(), slot.texture.Deref(), slot.scale, slot.offset);
}

void Material::CopyPropertiesFromMaterial(Material& other) {
    const PropertySheet* sheet = other.GetProperties();
    m_SavedProperties = other.m_SavedProperties;
    AdoptProperties(sheet ? MakeCounted<PropertySheet>(*sheet) : nullptr);
    UpdateCachedShaderState();
}

// Getting

bool Material::HasProperty(FastPropertyName name) {
    const PropertySheet* sheet = GetProperties();
    return sheet && sheet->HasProperty(name);
}

float Material::GetFloat(FastPropertyName name) {
    const PropertySheet* sheet = GetProperties();
    return sheet ? sheet->GetFloat(name) : 0;
}

ColorRGBAf Material::GetColor(FastPropertyName name) {
    const PropertySheet* sheet = GetProperties();
    if (!sheet) return {};
    const auto color = std::bit_cast<ColorRGBAf>(sheet->GetVector(name));
    return sheet->IsColorProperty(name) ? ActiveToGammaColorSpace(color) : color;
}

Texture* Material::GetTexture(FastPropertyName name) const {
    const auto* saved = SavedProperties::Find(m_SavedProperties.textures, name);
    return saved ? saved->texture.Deref() : nullptr;
}

/// The slot's scale and offset. Its texture may be missing.
SavedProperties::TextureSlot Material::GetTexturePlacement(FastPropertyName name) {
    const PropertySheet* sheet = GetProperties();
    if (const TexEnv* slot = sheet ? sheet->GetTexEnv(name) : nullptr)
        return {.scale = slot->scale, .offset = slot->offset};
    const auto* saved = SavedProperties::Find(m_SavedProperties.textures, name);
    return saved ? *saved : SavedProperties::TextureSlot();
}

Vector2f Material::GetTextureOffset(FastPropertyName name) { return GetTexturePlacement(name).offset; }
Vector2f Material::GetTextureScale(FastPropertyName name) { return GetTexturePlacement(name).scale; }

// Setting. The sheet comes first, since building it may add the saved entry.

PropertySheet* Material::EditProperties() {
    PropertySheet* sheet = GetProperties();
    OnPropertiesChanged();
    return sheet;
}

void Material::SetFloat(FastPropertyName name, float value) {
    if (PropertySheet* sheet = EditProperties()) {
        sheet->SetFloat(name, value);
        UpdateCachedStateForProperty(name); // render states read only floats
    }
    if (float* saved = SavedProperties::Find(m_SavedProperties.floats, name)) *saved = value;
}

void Material::SetColor(FastPropertyName name, const ColorRGBAf& color) {
    if (PropertySheet* sheet = EditProperties()) sheet->SetVector(name, ToSheetValue(*sheet, name, color));
    if (ColorRGBAf* saved = SavedProperties::Find(m_SavedProperties.colors, name)) *saved = color;
}

void Material::SetColorComponent(FastPropertyName name, int component, float value) {
    if (PropertySheet* sheet = EditProperties()) {
        const bool isColor = sheet->IsColorProperty(name);
        sheet->SetVectorComponent(name, component,
                                  isColor ? GammaComponentToActiveColorSpace(component, value) : value);
    }
    if (ColorRGBAf* saved = SavedProperties::Find(m_SavedProperties.colors, name))
        *std::array{&saved->r, &saved->g, &saved->b, &saved->a}[component] = value;
}

void Material::SetMatrix(FastPropertyName name, const Matrix4x4f& matrix) {
    if (PropertySheet* sheet = EditProperties()) sheet->SetMatrix(name, matrix);
}

void Material::SetTexture(FastPropertyName name, Texture* texture) {
    if (PropertySheet* sheet = GetOwnRuntimeShader() ? EditProperties() : nullptr) sheet->SetTexture(name, texture);
    if (auto* saved = SavedProperties::Find(m_SavedProperties.textures, name)) saved->texture = texture;
}

void Material::SetTextureOffset(FastPropertyName name, Vector2f offset) {
    if (PropertySheet* sheet = EditProperties()) sheet->SetTextureOffset(name, offset);
    if (auto* saved = SavedProperties::Find(m_SavedProperties.textures, name)) saved->offset = offset;
}

void Material::SetTextureScale(FastPropertyName name, Vector2f scale) {
    if (PropertySheet* sheet = EditProperties()) sheet->SetTextureScale(name, scale);
    if (auto* saved = SavedProperties::Find(m_SavedProperties.textures, name)) saved->scale = scale;
}

void Material::SetTextureScaleOffsetComponent(FastPropertyName name, int component, float value) {
    if (PropertySheet* sheet = EditProperties()) sheet->SetTextureScaleOffsetComponent(name, component, value);
    if (auto* saved = SavedProperties::Find(m_SavedProperties.textures, name))
        *std::array{&saved->scale.x, &saved->scale.y, &saved->offset.x, &saved->offset.y}[component] = value;
}
