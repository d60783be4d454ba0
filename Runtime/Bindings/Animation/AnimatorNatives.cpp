#include "Runtime/Bindings/Animation/BindAnimation.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptCore/String.h"

void BindAnimatorNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Animator::StringToHash",
        +[](const Script::String& name) { return int32_t(CRC32Name(name.Utf8())); });
}
