#include "ScriptApi/EventSystems/TouchInputModule.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::EventSystems {

void TouchInputModule::Describe(Description<TouchInputModule>& type) {
    using Self = TouchInputModule;
    type.Class<PointerInputModule>("UlmarEngine.EventSystems.TouchInputModule",
                                   AddComponentMenu{"Event/Touch Input Module"});
    type.Field("m_AllowActivationOnStandalone", &Self::m_AllowActivationOnStandalone, SerializeField());
    type.Property("allowActivationOnStandalone", &Self::allowActivationOnStandalone,
                  &Self::SetAllowActivationOnStandalone);
}

bool TouchInputModule::UseFakeInput() { return !Input::touchSupported(); }

void TouchInputModule::UpdateModule() { m_LastMousePosition = std::exchange(m_MousePosition, Input::mousePosition()); }

bool TouchInputModule::IsModuleSupported() const { return m_AllowActivationOnStandalone || Input::touchSupported(); }

bool TouchInputModule::ShouldActivateModule() const {
    if (!PointerInputModule::ShouldActivateModule()) return false;
    if (UseFakeInput())
        return Input::GetMouseButtonDown(0) || (m_MousePosition - m_LastMousePosition).sqrMagnitude() > 0;
    for (int32_t i = 0; i < Input::touchCount(); ++i) {
        const TouchPhase phase = Input::GetTouch(i).phase();
        if (phase == TouchPhase::Began || phase == TouchPhase::Moved || phase == TouchPhase::Stationary) return true;
    }
    return false;
}

void TouchInputModule::Process() {
    if (UseFakeInput())
        FakeTouches();
    else
        ProcessTouchEvents();
}

void TouchInputModule::FakeTouches() {
    const MouseButtonEventData left = GetMousePointerEventData().GetButtonState(InputButton::Left).eventData;
    ProcessTouchPress(left.buttonData, left.PressedThisFrame(), left.ReleasedThisFrame());
    if (!Input::GetMouseButton(0)) return;
    ProcessMove(left.buttonData);
    ProcessDrag(left.buttonData);
}

void TouchInputModule::ProcessTouchEvents() {
    for (int32_t i = 0; i < Input::touchCount(); ++i) {
        const Touch touch = Input::GetTouch(i);
        bool pressed = false, released = false;
        const Ref<PointerEventData> pointer = GetTouchPointerEventData(touch, pressed, released);
        // The system takes fingers over for a call or a swipe from the edge. They neither click nor drop anything.
        if (touch.phase() == TouchPhase::Canceled) pointer->pointerCurrentRaycast = {};
        ProcessTouchPress(pointer, pressed, released);
        if (released) {
            RemovePointerData(pointer);
        } else {
            ProcessMove(pointer);
            ProcessDrag(pointer);
        }
    }
}

// A finger doesn't hover: it enters an object when it touches the screen, and exits when it is lifted.
void TouchInputModule::ProcessTouchPress(const Ref<PointerEventData>& pointerEvent, bool pressed, bool released) {
    if (pressed) {
        BeginPress(pointerEvent);
        HandlePointerExitAndEnter(pointerEvent, pointerEvent->pointerCurrentRaycast.gameObject);
        SendPress(pointerEvent);
    }
    if (released) {
        SendRelease(pointerEvent);
        HandlePointerExitAndEnter(pointerEvent, nullptr);
    }
}

String TouchInputModule::ToString() const {
    if (UseFakeInput()) {
        const Ref<PointerEventData> mouse = GetLastPointerEventData(kMouseLeftId);
        return "Input: the mouse as a finger\n" + (mouse ? mouse->ToString() : "");
    }
    String text = "Input: touches\n";
    for (auto [id, pointer] : m_PointerData) text += Format("[{0}, {1}]\n", id, pointer->ToString());
    return text;
}

} // namespace UlmarEngine::EventSystems
