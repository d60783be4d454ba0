#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Camera/GUI/GUILayer.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Graphics/GUILayer.h"

namespace Api = UlmarEngine;

void BindGUILayerNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.GUILayer::INTERNAL_CALL_HitTest", +[](const Api::GUILayer* self, const Api::Vector3& point) {
            return Wrap<Api::GUIElement>(Unwrap<GUILayer>(self).HitTest(point.x, point.y));
        });
}
