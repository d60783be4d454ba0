#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Graphics/Light.h"

void BindLightNatives(Script::NativeBinder& binder) {
    using Self = UlmarEngine::Light;
    binder.Bind(
        "UlmarEngine.Light::INTERNAL_get_color",
        +[](const Self* self) { return ToScript(Unwrap<Light>(self).GetColor()); });
    binder.Bind(
        "UlmarEngine.Light::INTERNAL_set_color",
        +[](Self* self, const UlmarEngine::Color& color) { Unwrap<Light>(self).SetColor(ToEngine(color)); });
}
