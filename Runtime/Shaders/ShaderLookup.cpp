#include "Runtime/Shaders/ShaderLookup.h"
#include "Runtime/TextAssets/ScriptMapper.h"
#include <algorithm>

static Shader* FindInList(std::span<const PPtr<Shader>> dependencies, std::string_view name) {
    const char* alias = ScriptMapper::GetShaderAlias(name);
    for (Shader* shader : dependencies) {
        if (!shader) continue;
        shader->EnsureParsed(); // its text gives its name
        const std::string_view declared = shader->GetDeclaredName();
        if (declared == name || (alias && declared == alias)) return shader;
    }
    return nullptr;
}

Shader* ShaderLookup::FindDependencyShader(std::string_view name) {
    if (isBaked) return FindInList(dependencies, name);
    Shader* shader = Shader::Find(name);
    if (!shader) return nullptr;
    shader->EnsureParsed();
    if (std::ranges::find(dependencies, shader->GetInstanceID(), &PPtr<Shader>::GetInstanceID) == dependencies.end())
        dependencies.push_back(shader);
    return shader;
}

const ShadeWork::RuntimeShader* ShaderLookup::FindRuntimeShader(std::string_view name) {
    const Shader* shader = FindDependencyShader(name);
    return shader ? shader->GetRuntimeShader() : nullptr;
}
