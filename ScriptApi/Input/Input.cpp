#include "ScriptApi/Input/Input.h"

namespace UlmarEngine {
namespace {
Native<bool(int32_t)> getKeyInt{"UlmarEngine.Input::GetKeyInt"};
Native<bool(int32_t)> getKeyDownInt{"UlmarEngine.Input::GetKeyDownInt"};
Native<bool(int32_t)> getKeyUpInt{"UlmarEngine.Input::GetKeyUpInt"};
Native<bool()> getAnyKeyDown{"UlmarEngine.Input::get_anyKeyDown"};
Native<String()> getInputString{"UlmarEngine.Input::get_inputString"};
Native<float(const String&)> getAxis{"UlmarEngine.Input::GetAxis"};
Native<float(const String&)> getAxisRaw{"UlmarEngine.Input::GetAxisRaw"};
Native<bool(const String&)> getButtonDown{"UlmarEngine.Input::GetButtonDown"};

Native<bool(int32_t)> getMouseButton{"UlmarEngine.Input::GetMouseButton"};
Native<bool(int32_t)> getMouseButtonDown{"UlmarEngine.Input::GetMouseButtonDown"};
Native<bool(int32_t)> getMouseButtonUp{"UlmarEngine.Input::GetMouseButtonUp"};
Native<Vector3()> getMousePosition{"UlmarEngine.Input::get_mousePosition"};
Native<Vector3()> getMouseScrollDelta{"UlmarEngine.Input::get_mouseScrollDelta"};
Native<bool()> getMousePresent{"UlmarEngine.Input::get_mousePresent"};
Native<bool()> getTouchSupported{"UlmarEngine.Input::get_touchSupported"};
Native<int32_t()> getTouchCount{"UlmarEngine.Input::get_touchCount"};
Native<Touch(int32_t)> getTouch{"UlmarEngine.Input::GetTouch"};

Native<String()> getCompositionString{"UlmarEngine.Input::get_compositionString"};
Native<void(const Vector2&)> setCompositionCursorPos{"UlmarEngine.Input::INTERNAL_set_compositionCursorPos"};
Native<void(int32_t)> setImeCompositionMode{"UlmarEngine.Input::set_imeCompositionMode"};
} // namespace

bool Input::GetKey(KeyCode key) { return getKeyInt(int32_t(key)); }
bool Input::GetKeyDown(KeyCode key) { return getKeyDownInt(int32_t(key)); }
bool Input::GetKeyUp(KeyCode key) { return getKeyUpInt(int32_t(key)); }
bool Input::anyKeyDown() { return getAnyKeyDown(); }
String Input::inputString() { return getInputString(); }
float Input::GetAxis(const String& axisName) { return getAxis(axisName); }
float Input::GetAxisRaw(const String& axisName) { return getAxisRaw(axisName); }
bool Input::GetButtonDown(const String& buttonName) { return getButtonDown(buttonName); }

bool Input::GetMouseButton(int32_t button) { return getMouseButton(button); }
bool Input::GetMouseButtonDown(int32_t button) { return getMouseButtonDown(button); }
bool Input::GetMouseButtonUp(int32_t button) { return getMouseButtonUp(button); }
Vector3 Input::mousePosition() { return getMousePosition(); }
Vector3 Input::mouseScrollDelta() { return getMouseScrollDelta(); }
// Without a device, these natives are unbound: there is a touch screen, but no mouse.
bool Input::mousePresent() { return getMousePresent && getMousePresent(); }
bool Input::touchSupported() { return !getTouchSupported || getTouchSupported(); }
int32_t Input::touchCount() { return getTouchCount(); }
Touch Input::GetTouch(int32_t index) { return getTouch(index); }

String Input::compositionString() { return getCompositionString(); }
void Input::SetCompositionCursorPos(const Vector2& position) { setCompositionCursorPos(position); }
void Input::SetImeCompositionMode(IMECompositionMode mode) { setImeCompositionMode(int32_t(mode)); }

} // namespace UlmarEngine
