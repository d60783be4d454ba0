#include "Runtime/Bindings/Shaders/BindShaders.h"
#include "Runtime/Bindings/Shaders/MissingShader.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Shaders/Shader.h"
#include "ScriptApi/Graphics/Shader.h"

namespace Api = UlmarEngine;

FastPropertyName ShaderPropertyIDFromScriptingString(const Script::String& name) {
    return name == nullptr ? FastPropertyName() : FastPropertyName(name.Utf8());
}

static int32_t PropertyToID(const Script::String& name) { return ShaderPropertyIDFromScriptingString(name).index; }

static Api::Ref<Api::Shader> Find(const Script::String& name) {
    Shader* shader = name == nullptr ? nullptr : Shader::Find(name.Utf8());
    if (!shader) NoteMissingShader(name == nullptr ? "" : name.Utf8());
    return Wrap<Api::Shader>(shader);
}

void BindShaderNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Shader::PropertyToID", PropertyToID);
    binder.Bind("UlmarEngine.Shader::Find", Find);
}
