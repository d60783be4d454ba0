#include "ScriptApi/EventSystems/StandaloneInputModule.h"
#include "ScriptApi/EventSystems/ExecuteEvents.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Services/Time.h"

namespace UlmarEngine::EventSystems {

void StandaloneInputModule::Describe(Description<StandaloneInputModule>& type) {
    using Self = StandaloneInputModule;
    type.Class<PointerInputModule>("UlmarEngine.EventSystems.StandaloneInputModule",
                                   AddComponentMenu{"Event/Standalone Input Module"});
    type.Field("m_HorizontalAxis", &Self::m_HorizontalAxis, SerializeField());
    type.Field("m_VerticalAxis", &Self::m_VerticalAxis, SerializeField());
    type.Field("m_SubmitButton", &Self::m_SubmitButton, SerializeField());
    type.Field("m_CancelButton", &Self::m_CancelButton, SerializeField());
    type.Field("m_InputActionsPerSecond", &Self::m_InputActionsPerSecond, SerializeField());
    type.Field("m_AllowActivationOnMobileDevice", &Self::m_AllowActivationOnMobileDevice, SerializeField());
    type.Property("horizontalAxis", &Self::horizontalAxis, &Self::SetHorizontalAxis);
    type.Property("verticalAxis", &Self::verticalAxis, &Self::SetVerticalAxis);
    type.Property("submitButton", &Self::submitButton, &Self::SetSubmitButton);
    type.Property("cancelButton", &Self::cancelButton, &Self::SetCancelButton);
    type.Property("inputActionsPerSecond", &Self::inputActionsPerSecond, &Self::SetInputActionsPerSecond);
    type.Property("allowActivationOnMobileDevice", &Self::allowActivationOnMobileDevice,
                  &Self::SetAllowActivationOnMobileDevice);
}

static bool IsAboutZero(float value) { return Mathf::Approximately(value, 0); }

void StandaloneInputModule::UpdateModule() {
    m_LastMousePosition = std::exchange(m_MousePosition, Input::mousePosition());
}

bool StandaloneInputModule::IsModuleSupported() const {
    return m_AllowActivationOnMobileDevice || Input::mousePresent();
}

bool StandaloneInputModule::ShouldActivateModule() const {
    if (!PointerInputModule::ShouldActivateModule()) return false;
    if (Input::GetButtonDown(m_SubmitButton) || Input::GetButtonDown(m_CancelButton)) return true;
    if (!IsAboutZero(Input::GetAxisRaw(m_HorizontalAxis)) || !IsAboutZero(Input::GetAxisRaw(m_VerticalAxis)))
        return true;
    return (m_MousePosition - m_LastMousePosition).sqrMagnitude() > 0 || Input::GetMouseButton(0);
}

void StandaloneInputModule::ActivateModule() {
    m_LastMousePosition = m_MousePosition = Input::mousePosition();
    Ref<GameObject> toSelect = eventSystem()->currentSelectedGameObject();
    if (!toSelect) toSelect = eventSystem()->firstSelectedGameObject();
    eventSystem()->SetSelectedGameObject(toSelect, GetBaseEventData());
}

void StandaloneInputModule::Process() {
    bool used = SendUpdateEventToSelectedObject(); // an input field that is being edited uses the keys
    if (eventSystem()->sendNavigationEvents()) {
        if (!used) used = SendMoveEventToSelectedObject();
        if (!used) SendSubmitEventToSelectedObject();
    }
    ProcessMouseEvent();
}

// ---- the keys

bool StandaloneInputModule::SendUpdateEventToSelectedObject() {
    if (!eventSystem()->currentSelectedGameObject()) return false;
    const Ref<BaseEventData> data = GetBaseEventData();
    ExecuteEvents::Execute(data->selectedObject(), data, ExecuteEvents::updateSelectedHandler);
    return data->used();
}

bool StandaloneInputModule::AllowMoveEventProcessing(float time) const {
    return Input::GetButtonDown(m_HorizontalAxis) || Input::GetButtonDown(m_VerticalAxis) || time > m_NextAction;
}

Vector2 StandaloneInputModule::GetRawMoveVector() const {
    // The first frame of a press counts as a full step, even if the axis is smoothed.
    auto read = [](const String& axis) {
        const float value = Input::GetAxisRaw(axis);
        return value != 0 && Input::GetButtonDown(axis) ? Mathf::Sign(value) : value;
    };
    return {read(m_HorizontalAxis), read(m_VerticalAxis)};
}

bool StandaloneInputModule::SendMoveEventToSelectedObject() {
    const float time = Time::unscaledTime();
    const Vector2 movement = GetRawMoveVector();
    const bool isAtRest = IsAboutZero(movement.x) && IsAboutZero(movement.y);
    if (isAtRest || !AllowMoveEventProcessing(time)) return false;
    const Ref<AxisEventData> data = GetAxisEventData(movement.x, movement.y, kMoveDeadZone);
    ExecuteEvents::Execute(data->selectedObject(), data, ExecuteEvents::moveHandler);
    m_NextAction = time + 1 / m_InputActionsPerSecond;
    return data->used();
}

bool StandaloneInputModule::SendSubmitEventToSelectedObject() {
    if (!eventSystem()->currentSelectedGameObject()) return false;
    const Ref<BaseEventData> data = GetBaseEventData();
    if (Input::GetButtonDown(m_SubmitButton))
        ExecuteEvents::Execute(data->selectedObject(), data, ExecuteEvents::submitHandler);
    if (Input::GetButtonDown(m_CancelButton))
        ExecuteEvents::Execute(data->selectedObject(), data, ExecuteEvents::cancelHandler);
    return data->used();
}

// ---- the mouse

bool StandaloneInputModule::UseMouse(bool pressed, bool released, const PointerEventData& pointerData) {
    return pressed || released || pointerData.IsPointerMoving() || pointerData.IsScrolling();
}

void StandaloneInputModule::ProcessMouseEvent() {
    MouseState& mouse = GetMousePointerEventData();
    const Ref<PointerEventData> left = mouse.GetButtonState(InputButton::Left).eventData.buttonData;
    if (!UseMouse(mouse.AnyPressesThisFrame(), mouse.AnyReleasesThisFrame(), *left)) return;

    for (InputButton button : {InputButton::Left, InputButton::Right, InputButton::Middle}) {
        const MouseButtonEventData data = mouse.GetButtonState(button).eventData;
        ProcessMousePress(data);
        if (button == InputButton::Left) ProcessMove(left);
        ProcessDrag(data.buttonData);
    }
    if (!IsAboutZero(left->scrollDelta.sqrMagnitude()))
        ExecuteEvents::ExecuteHierarchy(left->pointerCurrentRaycast.gameObject, left, ExecuteEvents::scrollHandler);
}

void StandaloneInputModule::ProcessMousePress(const MouseButtonEventData& data) {
    const Ref<PointerEventData>& pointer = data.buttonData;
    if (data.PressedThisFrame()) {
        BeginPress(pointer);
        SendPress(pointer);
    }
    if (!data.ReleasedThisFrame()) return;
    SendRelease(pointer);
    const Ref<GameObject> over = pointer->pointerCurrentRaycast.gameObject;
    if (over == pointer->pointerEnter) return;
    // An object that the pointer reached while another one was pressed gets its enter event now.
    HandlePointerExitAndEnter(pointer, nullptr);
    HandlePointerExitAndEnter(pointer, over);
}

} // namespace UlmarEngine::EventSystems
