#include "Runtime/Bindings/Shaders/BindShaders.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/Material.h"

void BindShaders() {
    Script::RegisterTypes<UlmarEngine::Shader, UlmarEngine::Material>();
    BindNatives(BindShaderNatives);
    BindNatives(BindMaterialNatives);
}
