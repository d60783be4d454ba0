#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Camera/GUI/GUILayer.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Graphics/GUILayer.h"

void BindGUILayerNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.GUILayer::INTERNAL_CALL_HitTest",
        +[](const UlmarEngine::GUILayer* self, const UlmarEngine::Vector3& point) {
            return Wrap<UlmarEngine::GUIElement>(Unwrap<GUILayer>(self).HitTest(point.x, point.y));
        });
}
