#include "Runtime/Bindings/Input/BindInput.h"
#include "Platform/App/Machine.h"
#include "Runtime/Device/DeskInput.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Math/Vector2.h"
#include "ScriptApi/Math/Vector3.h"
#include "ScriptApi/Object/UlmarException.h"

namespace Api = UlmarEngine;

using Script::String;
using KeyQuery = bool (InputManager::*)(int keyCode) const;

template <KeyQuery query> static bool AskKey(int32_t keyCode) {
    if (keyCode < 0 || keyCode >= kKeyCodeCount) throw Api::UlmarException("Invalid KeyCode enum.");
    return (GetInputManager().*query)(keyCode);
}
template <KeyQuery query> static bool AskMouseButton(int32_t button) {
    return button >= 0 && button < kMouseButtonCount && (GetInputManager().*query)(kFirstMouseButton + button);
}

static void BindInputNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Application::Quit", +[] { GetInputManager().quitRequested = true; });
    binder.Bind("UlmarEngine.Input::GetKeyInt", AskKey<&InputManager::IsKeyHeld>);
    binder.Bind("UlmarEngine.Input::GetKeyDownInt", AskKey<&InputManager::IsKeyDown>);
    binder.Bind("UlmarEngine.Input::GetKeyUpInt", AskKey<&InputManager::IsKeyUp>);
    binder.Bind("UlmarEngine.Input::GetMouseButton", AskMouseButton<&InputManager::IsKeyHeld>);
    binder.Bind("UlmarEngine.Input::GetMouseButtonDown", AskMouseButton<&InputManager::IsKeyDown>);
    binder.Bind("UlmarEngine.Input::GetMouseButtonUp", AskMouseButton<&InputManager::IsKeyUp>);
    binder.Bind(
        "UlmarEngine.Input::get_anyKeyDown", +[] { return GetInputManager().AnyKeyDown(); });
    binder.Bind(
        "UlmarEngine.Input::GetAxis", +[](const String& name) { return GetInputManager().GetAxisValue(name.Utf8()); });
    binder.Bind(
        "UlmarEngine.Input::GetAxisRaw",
        +[](const String& name) { return GetInputManager().GetAxisRawValue(name.Utf8()); });
    binder.Bind(
        "UlmarEngine.Input::GetButtonDown",
        +[](const String& name) { return GetInputManager().GetButtonDownByName(name.Utf8()); });
    binder.Bind(
        "UlmarEngine.Input::get_mousePosition", +[] {
            const Vector2f& position = GetInputManager().mousePosition;
            return Api::Vector3{position.x, position.y, 0};
        });
    binder.Bind(
        "UlmarEngine.Input::get_mouseScrollDelta", +[] {
            const Vector2f& delta = GetInputManager().scrollDelta;
            return Api::Vector3{delta.x, delta.y, 0};
        });
    binder.Bind(
        "UlmarEngine.Input::get_inputString", +[] { return String(GetInputManager().inputString); });
    binder.Bind(
        "UlmarEngine.Input::get_compositionString", +[] { return String(GetInputManager().compositionString); });
    binder.Bind(
        "UlmarEngine.Input::set_imeCompositionMode", +[](int32_t mode) {
            GetInputManager().imeCompositionMode = mode;
            App::Machine::Current().SetShowsComposition(mode == int32_t(Api::IMECompositionMode::On));
        });
    binder.Bind(
        "UlmarEngine.Input::INTERNAL_set_compositionCursorPos", +[](const Api::Vector2& position) {
            PlaceComposition({position.x, position.y});
        });
}

void BindInput() { BindNatives(BindInputNatives); }
