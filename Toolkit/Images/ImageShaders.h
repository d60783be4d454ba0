#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "Toolkit/Core/FixedTexts.h"

namespace UlmarEngine::Brix {

/// The shader expects colours that are multiplied by their alpha already. Its name says so.
inline bool IsPremultiplied(const Ref<Shader>& shader) {
    return shader && shader->name().Contains(FixedTexts::kPremultipliedMarker);
}

/// What a widget without an atlas is drawn with. `own` becomes the default shader when it is needed and null.
inline Ref<Shader> ChooseShader(const Ref<Material>& material, Ref<Shader>& own) {
    if (material) return material->shader();
    if (!own) own = Shader::Find(FixedTexts::kDefaultShader);
    return own;
}

} // namespace UlmarEngine::Brix
