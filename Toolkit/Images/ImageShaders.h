#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "Toolkit/Core/FixedTexts.h"

namespace UlmarEngine::Brix {

/// Whether the shader expects colours with premultiplied alpha, which its name tells.
inline bool IsPremultiplied(const Ref<Shader>& shader) {
    return shader && shader->name().Contains(FixedTexts::kPremultipliedMarker);
}

/// The shader of a widget without an atlas: the material's or, without a material, the widget's own. If that is null,
/// it becomes the default shader.
inline Ref<Shader> ChooseShader(const Ref<Material>& material, Ref<Shader>& own) {
    if (material) return material->shader();
    if (!own) own = Shader::Find(FixedTexts::kDefaultShader);
    return own;
}

} // namespace UlmarEngine::Brix
