#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Math/Gradient.h"
#include "Runtime/Scripting/Natives.h"

void BindGradientNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Gradient::Init", +[]() -> void* { return new Gradient; });
    binder.Bind(
        "UlmarEngine.Gradient::Cleanup", +[](void* gradient) { delete static_cast<Gradient*>(gradient); });
}
