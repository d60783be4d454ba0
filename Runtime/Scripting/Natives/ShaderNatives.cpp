#include "Runtime/Scripting/Natives.h"
#include "Runtime/Shaders/FastPropertyName.h"
#include "ScriptCore/String.h"

void BindShaderNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Shader::PropertyToID", +[](const Script::String& name) -> int32_t {
            return name == nullptr ? -1 : FastPropertyName(name.Utf8()).index;
        });
}
