#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/System/SystemQueries.h"
#include "ScriptCore/String.h"

void BindSystemInfoNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.SystemInfo::get_deviceUniqueIdentifier",
        +[] { return Script::String(GetDeviceUniqueIdentifier()); });
    binder.Bind(
        "UlmarEngine.SystemInfo::get_graphicsDeviceVersion",
        +[] { return Script::String(gGraphicsCaps.deviceVersion); });
    binder.Bind(
        "UlmarEngine.SystemInfo::get_graphicsShaderLevel", +[]() -> int32_t { return gGraphicsCaps.shaderLevel; });
}
