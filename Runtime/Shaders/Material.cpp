#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Material::TextureSlot::Transfer(Kind& transfer) {
    transfer.Transfer(texture, "m_Texture");
    transfer.Transfer(scale, "m_Scale");
    transfer.Transfer(offset, "m_Offset");
}

template <class Kind> void Material::SavedProperties::Transfer(Kind& transfer) {
    transfer.SetVersion(2);
    transfer.Transfer(textures, "m_TexEnvs");
    transfer.Transfer(floats, "m_Floats");
    transfer.Transfer(colors, "m_Colors");
}

template <class Kind> void Material::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Shader, "m_Shader", kNoMetaFlags, "PPtr<Shader>");
    transfer.Transfer(m_ShaderKeywords, "m_ShaderKeywords");
    transfer.Transfer(m_CustomRenderQueue, "m_CustomRenderQueue");
    transfer.Transfer(m_SavedProperties, "m_SavedProperties");
}
IMPLEMENT_TRANSFER(Material)

Material::Material() = default;
Material::~Material() = default;

void Material::ResetToDefaults() {
    Super::ResetToDefaults();
    m_CustomRenderQueue = -1;
    m_SavedProperties = {};
    m_Properties = nullptr;
}

void Material::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    BuildProperties();
}

void Material::ReleaseMainThreadResources() {
    m_Properties = nullptr; // its textures know it
    Super::ReleaseMainThreadResources();
}

void Material::BuildProperties() {
    m_Properties = std::make_unique<ShadeWork::PropertySheet>();
    for (const auto& [property, slot] : m_SavedProperties.textures) {
        ShadeWork::TexEnv& texEnv = m_Properties->SetTexture(FastPropertyName(property.name), slot.texture);
        texEnv.SetScale(slot.scale.x, slot.scale.y);
        texEnv.SetOffset(slot.offset.x, slot.offset.y);
    }
    for (const auto& [property, value] : m_SavedProperties.floats)
        m_Properties->SetFloat(FastPropertyName(property.name), value);
    for (const auto& [property, color] : m_SavedProperties.colors)
        m_Properties->SetVector(FastPropertyName(property.name), {color.r, color.g, color.b, color.a});
}

ShadeWork::PropertySheet& Material::GetProperties() {
    if (!m_Properties) BuildProperties();
    return *m_Properties;
}

void Material::SetTexture(FastPropertyName name, Texture* texture) {
    m_SavedProperties.textures[{name.GetName()}].texture = texture;
    GetProperties().SetTexture(name, texture);
}

std::vector<FastPropertyName> Material::GetTextureProperties() const {
    std::vector<FastPropertyName> names;
    for (const auto& [property, slot] : m_SavedProperties.textures) names.emplace_back(property.name);
    return names;
}
