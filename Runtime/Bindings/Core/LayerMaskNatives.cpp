#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptCore/String.h"

void BindLayerMaskNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.LayerMask::LayerToName",
        +[](int32_t layer) -> Script::String { return GetTagManager().NameOfLayer(layer).c_str(); });
    binder.Bind(
        "UlmarEngine.LayerMask::NameToLayer",
        +[](const Script::String& name) -> int32_t { return GetTagManager().LayerFromName(name.Utf8()); });
}
