#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Shaders/Material.h"
#include <utility>

static BuiltinMaterial* s_FirstInUse;

Shader* FindSupportedShader(const char* name) {
    Shader* shader = Shader::Find(name);
    return shader && shader->IsSupported() ? shader : nullptr;
}

Material* BuiltinMaterial::Get() {
    if (Material* material = PPtr<Material>(m_Material)) return material;
    Shader* shader = FindSupportedShader(m_ShaderName);
    if (!shader) return nullptr;
    if (!m_Material) m_NextInUse = std::exchange(s_FirstInUse, this);
    Material* material = Material::CreateMaterial(shader, kHideAndDontSave);
    m_Material = material->GetInstanceID();
    return material;
}

void BuiltinMaterial::ForgetAll() {
    for (; s_FirstInUse; s_FirstInUse = s_FirstInUse->m_NextInUse) s_FirstInUse->m_Material = 0;
}
