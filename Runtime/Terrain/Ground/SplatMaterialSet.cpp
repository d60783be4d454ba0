#include "Runtime/Terrain/Ground/SplatMaterialSet.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include "Runtime/Textures/Texture2D.h"

namespace {
constexpr int kSlotCount = SplatDatabase::kSplatsPerAlphamap;

struct SlotNames {
    StaticPropertyName texture, normalMap;
    constexpr SlotNames(const char* textureName, const char* normalName)
        : texture(textureName),
          normalMap(normalName) {}
};
constinit SlotNames s_Slots[kSlotCount] = {
    {"_Splat0", "_Normal0"}, {"_Splat1", "_Normal1"}, {"_Splat2", "_Normal2"}, {"_Splat3", "_Normal3"}};
constinit StaticPropertyName s_Control("_Control");

/// Copies the template's properties one by one, as replacing the whole property sheet would allocate in every frame.
void FollowTemplate(Material& material, Material* source) {
    if (!source) return;
    const SavedProperties& saved = source->GetSavedProperties();
    for (const auto& [key, value] : saved.floats) material.SetFloat(key.GetID(), value);
    for (const auto& [key, color] : saved.colors) material.SetColor(key.GetID(), color);
    for (const auto& [key, slot] : saved.textures) {
        if (!material.HasProperty(key.GetID())) continue;
        material.SetTexture(key.GetID(), slot.texture.Deref());
        material.SetTextureScale(key.GetID(), slot.scale);
        material.SetTextureOffset(key.GetID(), slot.offset);
    }
    if (material.GetShaderKeywords() != source->GetShaderKeywords())
        material.SetShaderKeywords(source->GetShaderKeywords());
}

void SetSplat(Material& material, const SlotNames& slot, const SplatPrototype& splat, const Vector3f& terrainSize) {
    if (material.HasProperty(slot.texture)) {
        const Vector2f tile = splat.tileSize;
        material.SetTexture(slot.texture, splat.texture.Deref());
        material.SetTextureScale(slot.texture, {terrainSize.x / tile.x, terrainSize.z / tile.y});
        material.SetTextureOffset(slot.texture, {splat.tileOffset.x / tile.x, splat.tileOffset.y / tile.y});
    }
    if (material.HasProperty(slot.normalMap)) material.SetTexture(slot.normalMap, splat.normalMap.Deref());
}
} // namespace

void SplatMaterialSet::Release() {
    m_AreShadersResolved = false;
    for (OwnedObject<Material>& material : m_PassMaterials) material.Reset();
    m_BaseMapMaterial.Reset();
}

void SplatMaterialSet::ResolveShaders(Material* materialTemplate) {
    const InstanceID templateID = materialTemplate ? materialTemplate->GetInstanceID() : 0;
    if (m_AreShadersResolved && templateID == m_Template) return;
    Release();
    m_Template = templateID;
    m_AreShadersResolved = true;
    m_ShaderFinder = {};

    Shader* first = materialTemplate ? PPtr<Shader>(materialTemplate->GetShaderID()).Deref() : nullptr;
    Shader* baseMap = first ? first->GetDependency("BaseMapShader") : nullptr;
    m_BaseMapShader = baseMap ? baseMap : Shader::Find("Diffuse");
    m_FirstPassShader = first ? first : m_ShaderFinder.Find("Hidden/TerrainEngine/Splatmap/Lightmap-FirstPass");
}

const OwnedObject<Material>& SplatMaterialSet::GetBaseMapMaterial(TerrainData& data, Material* materialTemplate) {
    ResolveShaders(materialTemplate);
    if (!m_BaseMapMaterial.Get()) m_BaseMapMaterial.Reset(Material::CreateMaterial(m_BaseMapShader, kHideAndDontSave));
    Material& material = *m_BaseMapMaterial.Get();
    FollowTemplate(material, materialTemplate);
    material.SetTexture(TerrainProperty::mainTex, data.GetSplatDatabase().GetBaseMap());
    return m_BaseMapMaterial;
}

/// Found only for a ground of more than four splats, as its many programs take a while to load.
Shader* SplatMaterialSet::FindAddPassShader() {
    Shader* first = m_FirstPassShader;
    Shader* shader = first ? first->GetDependency("AddPassShader") : nullptr;
    return shader ? shader : m_ShaderFinder.Find("Hidden/TerrainEngine/Splatmap/Lightmap-AddPass");
}

Material& SplatMaterialSet::GetOrCreatePassMaterial(int pass) {
    if (Material* material = m_PassMaterials[pass].Get()) return *material;
    Shader* shader = pass == 0 ? m_FirstPassShader.Deref() : FindAddPassShader();
    Material* material = Material::CreateMaterial(shader, kHideAndDontSave);
    if (pass != 0) material->SetCustomRenderQueue(material->GetActualRenderQueue() + pass);
    m_PassMaterials[pass].Reset(material);
    return *material;
}

std::span<const OwnedObject<Material>> SplatMaterialSet::GetPassMaterials(TerrainData& data,
                                                                          Material* materialTemplate) {
    ResolveShaders(materialTemplate);
    const SplatDatabase& database = data.GetSplatDatabase();
    const Vector3f size = data.GetHeightmap().TerrainSize();
    const int passCount = std::max(database.GetNeededAlphamapCount(), 1);
    for (int pass = 0; pass < passCount; ++pass) {
        Material& material = GetOrCreatePassMaterial(pass);
        FollowTemplate(material, materialTemplate);
        if (material.HasProperty(TerrainProperty::mainTex))
            material.SetTexture(TerrainProperty::mainTex, database.GetBaseMap());
        if (material.GetTag("SplatCount", false, "") != "4") return {m_PassMaterials, size_t(pass + 1)};

        material.SetTexture(s_Control, database.splats.empty() ? nullptr : database.GetAlphaTexture(pass));
        for (int slot = 0; slot < kSlotCount; ++slot) {
            const size_t index = size_t(pass * kSlotCount + slot);
            SetSplat(material, s_Slots[slot],
                     index < database.splats.size() ? database.splats[index] : SplatPrototype(), size);
        }
    }
    return {m_PassMaterials, size_t(passCount)};
}
