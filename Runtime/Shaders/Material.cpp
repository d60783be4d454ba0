// A material's life, its shader, its keywords and its passes. MaterialProperties.cpp has its values.
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Textures/Texture.h"
#include "Runtime/Transfer/Transfer.h"

using namespace ShadeWork;

static PPtr<Material> s_DefaultMaterial, s_DefaultDiffuseMaterial;

template <class Kind> void Material::Transfer(Kind& transfer) {
    if (transfer.IsWriting() && !m_Properties)
        if (const RuntimeShader* shader = GetOwnRuntimeShader()) AddMissingDefaults(*shader->defaultProperties);
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Shader, "m_Shader");
    transfer.Transfer(m_ShaderKeywords, "m_ShaderKeywords");
    transfer.Transfer(m_CustomRenderQueue, "m_CustomRenderQueue");
    transfer.Transfer(m_SavedProperties, "m_SavedProperties");
}
IMPLEMENT_TRANSFER(Material)

Material::Material() = default;
Material::~Material() { InvalidateProperties(); }

void Material::ResetToDefaults() {
    Super::ResetToDefaults();
    m_CustomRenderQueue = kQueueFromShader;
    m_SavedProperties = {};
    InvalidateProperties();
}

void Material::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    RebuildKeywordMask();
    BuildProperties();
}

void Material::ReleaseMainThreadResources() {
    InvalidateProperties(); // its textures know the sheet
    ClearCachedDisplayLists();
    Super::ReleaseMainThreadResources();
}

size_t Material::GetExtraMemoryUsed() const {
    return Super::GetExtraMemoryUsed() + (m_Properties ? m_Properties->GetRuntimeMemorySize() : 0);
}

// Creating

Material* Material::CreateMaterial(Shader* shader, unsigned hideFlags) {
    auto* material = CreateObjectAsleep<Material>();
    material->SetHideFlags(hideFlags);
    material->m_Shader = shader;
    material->AwakeAfterLoad(kAwakeCreated);
    if (shader) material->SetName(shader->GetName());
    return material;
}

Material* Material::CreateMaterialCopy(const Material& source, unsigned hideFlags) {
    auto* material = CreateObjectAsleep<Material>();
    material->SetHideFlags(hideFlags);
    material->SetName(source.GetName());
    material->m_Shader = source.m_Shader;
    material->m_SavedProperties = source.m_SavedProperties;
    material->AwakeAfterLoad(kAwakeCreated);
    return material;
}

Material* Material::CloneForInstance() const { return CreateObject<Material>(); }

Material* Material::GetInstantiated(Material* material, const Object* renderer) {
    if (!material) material = GetDefaultDiffuseMaterial();
    const InstanceID owner = renderer ? renderer->GetInstanceID() : 0;
    if (material->m_InstanceOwner == owner) return material;

    Material* copy = material->CloneForInstance();
    copy->SetName((std::string(material->GetName()) + " (Instance)").c_str());
    copy->m_InstanceOwner = owner;
    copy->m_Shader = material->m_Shader;
    copy->m_CustomRenderQueue = material->m_CustomRenderQueue;
    copy->m_ShaderKeywords = material->m_ShaderKeywords;
    copy->m_KeywordSet = material->m_KeywordSet;
    copy->CopyPropertiesFromMaterial(*material);
    return copy;
}

Material* Material::GetDefaultMaterial() {
    if (!s_DefaultMaterial) s_DefaultMaterial = CreateMaterial(nullptr, kHideAndDontSave);
    return s_DefaultMaterial;
}

Material* Material::GetDefaultDiffuseMaterial() {
    if (!s_DefaultDiffuseMaterial) {
        Shader* diffuse = Shader::Find("Diffuse");
        s_DefaultDiffuseMaterial = CreateMaterial(diffuse ? diffuse : Shader::GetErrorShader(), kHideAndDontSave);
    }
    return s_DefaultDiffuseMaterial;
}

void Material::ForgetDefaultMaterials() { s_DefaultMaterial = s_DefaultDiffuseMaterial = nullptr; }

// The shader

Shader* Material::GetShader() const {
    Shader* shader = m_Shader;
    return shader ? shader : Shader::GetErrorShader();
}

static RuntimeShader* GetRuntimeShaderOf(const Shader* shader) { return shader ? shader->GetRuntimeShader() : nullptr; }

RuntimeShader* Material::GetOwnRuntimeShader() const { return GetRuntimeShaderOf(m_Shader); }

void Material::SetShader(Shader* shader) {
    m_Shader = shader;
    if (!shader) return;
    BuildProperties();
    ClearCachedDisplayLists();
}

int Material::GetPassCount() const {
    const RuntimeShader* shader = GetRuntimeShaderOf(GetShader());
    return shader ? shader->GetActiveSubShader().passCount : 0;
}

int Material::GetActualRenderQueue() const {
    if (m_CustomRenderQueue >= 0) return m_CustomRenderQueue;
    const RuntimeShader* shader = GetRuntimeShaderOf(GetShader());
    return shader ? shader->queue : kGeometryRenderQueue;
}

std::string Material::GetTag(std::string_view name, bool activeSubShaderOnly, std::string_view defaultValue) const {
    const RuntimeShader* shader = GetOwnRuntimeShader();
    const int value = shader ? shader->GetTag(TagMap::GetTagID(name), activeSubShaderOnly) : kNoTag;
    return std::string(value == kNoTag ? defaultValue : TagMap::GetTagName(value));
}

// Keywords

void Material::EnableKeyword(std::string_view name) {
    if (std::ranges::find(m_ShaderKeywords, name) != m_ShaderKeywords.end()) return;
    m_ShaderKeywords.emplace_back(name);
    RebuildKeywordMask();
}

void Material::SetShaderKeywords(std::vector<std::string> names) {
    m_ShaderKeywords = std::move(names);
    RebuildKeywordMask();
}

void Material::RebuildKeywordMask() {
    m_KeywordSet = {};
    for (const std::string& name : m_ShaderKeywords) m_KeywordSet.Enable(ShaderKeyword::Create(name));
    m_ShadowHashesAreStale = true;
}

// Passes

const VertexChannelBindings* Material::ApplyPass(Pass* pass, Shader* shader) {
    const PropertySheet* sheet = pass ? GetProperties() : nullptr;
    if (!sheet) return nullptr;
    if (m_PropertiesChanged) ClearCachedDisplayLists();
    const ShaderKeywordSet globalKeywords = gShaderKeywords;
    gShaderKeywords = globalKeywords | m_KeywordSet;
    const VertexChannelBindings* channels = pass->Apply(m_StateKey, *sheet, shader);
    gShaderKeywords = globalKeywords;
    return channels;
}

const VertexChannelBindings* Material::SetPass(int passIndex) {
    Shader* shader = GetShader();
    return shader ? SetPassWithShader(passIndex, shader, shader->GetActiveSubShaderIndex()) : nullptr;
}
const VertexChannelBindings* Material::SetPass(int passIndex, int subShaderIndex) {
    return SetPassWithShader(passIndex, GetShader(), subShaderIndex);
}
const VertexChannelBindings* Material::SetPassWithShader(int passIndex, Shader* shader, int subShaderIndex) {
    return shader ? ApplyPass(shader->GetPass(subShaderIndex, passIndex), shader) : nullptr;
}

const VertexChannelBindings* Material::SetShadowCasterPass(int subShaderIndex) {
    return SetShadowCasterPassWithShader(GetShader(), subShaderIndex);
}
const VertexChannelBindings* Material::SetShadowCasterPassWithShader(Shader* shader, int subShaderIndex) {
    return shader ? ApplyPass(shader->GetShadowCasterPass(subShaderIndex), shader) : nullptr;
}

const VertexChannelBindings* Material::SetShadowCollectorPass(int subShaderIndex) {
    return SetShadowCollectorPassWithShader(GetShader(), subShaderIndex);
}
const VertexChannelBindings* Material::SetShadowCollectorPassWithShader(Shader* shader, int subShaderIndex) {
    return shader ? ApplyPass(shader->GetShadowCollectorPass(subShaderIndex), shader) : nullptr;
}

// What follows from the values

void Material::UpdateStateKey(RuntimeShader& shader) {
    m_StateKey = ComputeStateKey(shader.usedProperties, *m_Properties);
    shader.CreateStateObjects(m_StateKey, *m_Properties);
}

void Material::UpdateCachedShaderState() {
    m_ShadowHashesAreStale = true;
    m_StateKey = 0;
    if (!m_Properties) return;
    if (RuntimeShader* shader = GetOwnRuntimeShader()) UpdateStateKey(*shader);
}

void Material::UpdateCachedStateForProperty(FastPropertyName name) {
    RuntimeShader* shader = GetOwnRuntimeShader();
    if (shader && shader->usedProperties.Contains(name)) UpdateStateKey(*shader);
}

void Material::OnPropertiesChanged() { m_PropertiesChanged = m_ShadowHashesAreStale = true; }

void Material::RefreshShadowHashes() {
    const PropertySheet* sheet = GetProperties();
    const Shader* shader = sheet ? m_Shader.Deref() : nullptr;
    auto hash = [&](const Pass* pass) { return pass ? pass->ComputeParameterKey(m_KeywordSet, *sheet) : 0; };
    m_ShadowCasterHash = shader ? hash(shader->GetShadowCasterPass()) : 0;
    m_ShadowCollectorHash = shader ? hash(shader->GetShadowCollectorPass()) : 0;
    m_ShadowHashesAreStale = false;
}

uint32_t Material::GetShadowCasterHash() {
    if (m_ShadowHashesAreStale) RefreshShadowHashes();
    return m_ShadowCasterHash;
}

uint32_t Material::GetShadowCollectorHash() {
    if (m_ShadowHashesAreStale) RefreshShadowHashes();
    return m_ShadowCollectorHash;
}

void Material::ClearCachedDisplayLists() {
    m_CachedDisplayLists.clear();
    m_PropertiesChanged = false;
}

void Material::ClearAllCachedDisplayLists() {
    for (Material* material : FindObjectsOfClass<Material>()) material->ClearCachedDisplayLists();
}

void Material::UpdateAllCachedShaderStates() {
    for (Material* material : FindObjectsOfClass<Material>()) material->UpdateCachedShaderState();
}
