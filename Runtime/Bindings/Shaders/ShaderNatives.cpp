#include "Runtime/Bindings/Shaders/BindShaders.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptCore/String.h"

void BindShaderNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Shader::PropertyToID", +[](const Script::String& name) -> int32_t {
            return name == nullptr ? -1 : FastPropertyName(name.Utf8()).index;
        });
}
