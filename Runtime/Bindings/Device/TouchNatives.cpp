#include "Platform/App/Machine.h"
#include "Runtime/Bindings/Device/BindDevice.h"
#include "Runtime/Device/Touches.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Input/Touch.h"
#include "ScriptApi/Object/UlmarException.h"

namespace Api = UlmarEngine;

static Api::Vector2 ToScript(const Vector2f& v) { return {v.x, v.y}; }

static Api::Touch ScriptTouchAt(int32_t index) {
    if (index < 0 || index >= GetTouchCount()) throw Api::UlmarException("Index out of bounds.");
    TouchInfo touch;
    if (!GetTouch(index, touch)) throw Api::UlmarException("Internal error.");
    return {touch.fingerId,  ToScript(touch.position), ToScript(touch.rawPosition), ToScript(touch.positionDelta),
            touch.timeDelta, touch.tapCount,           Api::TouchPhase(touch.phase)};
}

template <bool App::InputDevices::*device> static bool MachineHas() {
    return App::Machine::Current().inputDevices.*device;
}

void BindTouchNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Input::get_mousePresent", MachineHas<&App::InputDevices::mouse>);
    binder.Bind("UlmarEngine.Input::get_touchSupported", MachineHas<&App::InputDevices::touchScreen>);
    binder.Bind("UlmarEngine.TouchScreenKeyboard::get_isSupported", MachineHas<&App::InputDevices::screenKeyboard>);
    binder.Bind(
        "UlmarEngine.Input::get_touchCount", +[]() -> int32_t { return GetTouchCount(); });
    binder.Bind("UlmarEngine.Input::GetTouch", ScriptTouchAt);
}
