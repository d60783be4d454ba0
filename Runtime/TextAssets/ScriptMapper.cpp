#include "Runtime/TextAssets/ScriptMapper.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/TextAssets/TextAsset.h"
#include "Runtime/Transfer/Transfer.h"

// Some old names begin with a blank.
static constexpr struct {
    std::string_view oldName;
    const char* name;
} kAliases[] = {
    {" VertexLit", "VertexLit"},
    {" Diffuse", "Diffuse"},
    {" Glossy", "Specular"},
    {" Bumped", "Bumped Diffuse"},
    {" BumpedSpecular", "Bumped Specular"},
    {"ParallaxBump/Diffuse", "Parallax Diffuse"},
    {"ParallaxBump/Specular", "Parallax Specular"},
    {"Alpha/VertexLit", "Transparent/VertexLit"},
    {"Alpha/Diffuse", "Transparent/Diffuse"},
    {"Alpha/Glossy", "Transparent/Specular"},
    {"Alpha/Bumped", "Transparent/Bumped Diffuse"},
    {"Alpha/BumpedSpecular", "Transparent/Bumped Specular"},
    {"ParallaxBump/AlphaDiffuse", "Transparent/Parallax Diffuse"},
    {"ParallaxBump/AlphaSpecular", "Transparent/Parallax Specular"},
    {"Reflective/Glossy", "Reflective/Specular"},
    {"Reflective/Bumped", "Reflective/Bumped Diffuse"},
    {"Reflective/BumpedSpecular", "Reflective/Bumped Specular"},
    {"ParallaxBump/ReflectDiffuse", "Reflective/Parallax Diffuse"},
    {"ParallaxBump/ReflectSpecular", "Reflective/Parallax Specular"},
    {"Lightmapped/Glossy", "Legacy Shaders/Lightmapped/Specular"},
    {"Lightmapped/Bumped", "Legacy Shaders/Lightmapped/Bumped Diffuse"},
    {"Lightmapped/BumpedSpecular", "Legacy Shaders/Lightmapped/Bumped Specular"},
    {"Lightmapped/VertexLit", "Legacy Shaders/Lightmapped/VertexLit"},
    {"Lightmapped/Diffuse", "Legacy Shaders/Lightmapped/Diffuse"},
    {"Lightmapped/Specular", "Legacy Shaders/Lightmapped/Specular"},
    {"Lightmapped/Bumped Diffuse", "Legacy Shaders/Lightmapped/Bumped Diffuse"},
    {"Lightmapped/Bumped Specular", "Legacy Shaders/Lightmapped/Bumped Specular"},
    {"Diffuse Fast", "Legacy Shaders/Diffuse Fast"},
    {"Self-Illumin/Glossy", "Self-Illumin/Specular"},
    {"Self-Illumin/Bumped", "Self-Illumin/Bumped Diffuse"},
    {"Self-Illumin/BumpedSpecular", "Self-Illumin/Bumped Specular"},
    {"ParallaxBump/IlluminDiffuse", "Self-Illumin/Parallax Diffuse"},
    {"ParallaxBump/IlluminSpecular", "Self-Illumin/Parallax Specular"},
    {" DiffuseDetail", "Diffuse Detail"},
    {" Diffuse (fast)", "Legacy Shaders/Diffuse Fast"},
    {" Decal", "Decal"},
    {"Hidden/TerrainEngine/Splatmap/Lightmap-FirstPass", "Nature/Terrain/Diffuse"},
};

template <class Kind> void ScriptMapper::NameToObjectMap::Transfer(Kind& transfer) {
    transfer.Transfer(m_ObjectToName, "m_ObjectToName");
    if (!transfer.IsReading()) return;
    byName.clear();
    for (auto& [shader, name] : m_ObjectToName) byName.emplace(name, shader.id);
}
template <class Kind> void ScriptMapper::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Shaders, "m_Shaders");
}
IMPLEMENT_TRANSFER(ScriptMapper)

ScriptMapper& GetScriptMapper() { return *GetManagerInSlot<ScriptMapper>(ManagerSlot::ScriptMapper); }

const char* ScriptMapper::GetShaderAlias(std::string_view oldName) {
    for (auto& alias : kAliases)
        if (alias.oldName == oldName) return alias.name;
    return nullptr;
}

void ScriptMapper::AddShader(InstanceID shader, const std::string& name) {
    if (m_Shaders.m_ObjectToName.emplace(ShaderReference{shader}, name).second) m_Shaders.byName.emplace(name, shader);
}

std::vector<std::string> ScriptMapper::GetShaderNames() const {
    std::vector<std::string> names;
    for (const auto& [name, shader] : m_Shaders.byName)
        if (names.empty() || names.back() != name) names.push_back(name);
    return names;
}

TextAsset* ScriptMapper::FindExactly(std::string_view name) const {
    TextAsset* found = nullptr;
    for (auto [shader, end] = m_Shaders.byName.equal_range(name); shader != end; ++shader)
        if (auto* next = DynamicCast<TextAsset>(PPtrToObject(shader->second)))
            if (!found || (next->GetHideFlags() & kHideAndDontSave) != kHideAndDontSave) found = next;
    return found;
}
TextAsset* ScriptMapper::FindShader(std::string_view name) const {
    if (TextAsset* shader = FindExactly(name)) return shader;
    const char* alias = GetShaderAlias(name);
    return alias ? FindExactly(alias) : nullptr;
}
