#include "ScriptApi/EventSystems/PointerInputModule.h"
#include "ScriptApi/EventSystems/ExecuteEvents.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Services/Time.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::EventSystems {

static constexpr float kMultiClickSeconds = 0.3f; // longest time between the presses of a double click

void PointerInputModule::Describe(Description<PointerInputModule>& type) {
    type.Class<BaseInputModule>("UlmarEngine.EventSystems.PointerInputModule");
}

bool PointerInputModule::MouseState::AnyPressesThisFrame() const {
    return m_TrackedButtons.FindIndex([](const ButtonState& b) { return b.eventData.PressedThisFrame(); }) >= 0;
}
bool PointerInputModule::MouseState::AnyReleasesThisFrame() const {
    return m_TrackedButtons.FindIndex([](const ButtonState& b) { return b.eventData.ReleasedThisFrame(); }) >= 0;
}
PointerInputModule::ButtonState& PointerInputModule::MouseState::GetButtonState(InputButton button) {
    for (ButtonState& tracked : m_TrackedButtons)
        if (tracked.button == button) return tracked;
    m_TrackedButtons.Add({button, {}});
    return m_TrackedButtons.back();
}
void PointerInputModule::MouseState::SetButtonState(InputButton button, FramePressState stateForMouseButton,
                                                    const Ref<PointerEventData>& data) {
    GetButtonState(button).eventData = {stateForMouseButton, data};
}

// ---- records

bool PointerInputModule::GetPointerData(int32_t id, Ref<PointerEventData>& data, bool create) {
    data = GetLastPointerEventData(id);
    if (data || !create) return false;
    data = New<PointerEventData>(eventSystem());
    data->pointerId = id;
    m_PointerData.Add(id, data);
    return true;
}
Ref<PointerEventData> PointerInputModule::GetLastPointerEventData(int32_t id) const {
    const Ref<PointerEventData>* found = m_PointerData.Find(id);
    return found ? *found : nullptr;
}
void PointerInputModule::RemovePointerData(const Ref<PointerEventData>& data) { m_PointerData.Remove(data->pointerId); }

bool PointerInputModule::IsPointerOverGameObject(int32_t pointerId) const {
    const Ref<PointerEventData> pointer = GetLastPointerEventData(pointerId);
    return pointer && pointer->pointerEnter;
}

void PointerInputModule::UpdateCurrentRaycast(const Ref<PointerEventData>& pointer) {
    eventSystem()->RaycastAll(pointer, m_RaycastResultCache);
    pointer->pointerCurrentRaycast = FindFirstRaycast(m_RaycastResultCache);
    m_RaycastResultCache.Clear();
}

Ref<PointerEventData> PointerInputModule::GetTouchPointerEventData(const Touch& input, bool& pressed, bool& released) {
    Ref<PointerEventData> pointer;
    const bool created = GetPointerData(input.fingerId(), pointer, true);
    pressed = created || input.phase() == TouchPhase::Began;
    released = input.phase() == TouchPhase::Canceled || input.phase() == TouchPhase::Ended;

    pointer->Reset();
    pointer->delta = pressed ? Vector2::zero() : input.position() - pointer->position;
    pointer->position = input.position();
    pointer->button = InputButton::Left;
    UpdateCurrentRaycast(pointer);
    return pointer;
}

PointerInputModule::MouseState& PointerInputModule::GetMousePointerEventData() {
    const Vector2 position = Input::mousePosition();
    Ref<PointerEventData> left;
    const bool created = GetPointerData(kMouseLeftId, left, true);
    left->Reset();
    left->delta = created ? Vector2::zero() : position - left->position;
    left->position = position;
    left->scrollDelta = Input::mouseScrollDelta();
    left->button = InputButton::Left;
    UpdateCurrentRaycast(left);
    m_MouseState.SetButtonState(InputButton::Left, StateForMouseButton(0), left);

    for (auto [id, button] : {std::pair{kMouseRightId, InputButton::Right}, {kMouseMiddleId, InputButton::Middle}}) {
        Ref<PointerEventData> other;
        GetPointerData(id, other, true);
        CopyFromTo(*left, *other);
        other->button = button;
        m_MouseState.SetButtonState(button, StateForMouseButton(int32_t(button)), other);
    }
    return m_MouseState;
}

void PointerInputModule::CopyFromTo(const PointerEventData& from, PointerEventData& to) {
    to.position = from.position;
    to.delta = from.delta;
    to.scrollDelta = from.scrollDelta;
    to.pointerCurrentRaycast = from.pointerCurrentRaycast;
    to.pointerEnter = from.pointerEnter;
    to.entered = from.entered;
}

PointerEventData::FramePressState PointerInputModule::StateForMouseButton(int32_t buttonId) {
    const bool pressed = Input::GetMouseButtonDown(buttonId), released = Input::GetMouseButtonUp(buttonId);
    if (pressed) return released ? FramePressState::PressedAndReleased : FramePressState::Pressed;
    return released ? FramePressState::Released : FramePressState::NotChanged;
}

// ---- steps

void PointerInputModule::BeginPress(const Ref<PointerEventData>& pointer) {
    pointer->eligibleForClick = true;
    pointer->delta = Vector2::zero();
    pointer->dragging = false;
    pointer->useDragThreshold = true;
    pointer->pressPosition = pointer->position;
    pointer->pointerPressRaycast = pointer->pointerCurrentRaycast;
    DeselectIfSelectionChanged(pointer->pointerCurrentRaycast.gameObject, pointer);
}

void PointerInputModule::SendPress(const Ref<PointerEventData>& pointer) {
    const Ref<GameObject> over = pointer->pointerCurrentRaycast.gameObject;
    Ref<GameObject> pressed = ExecuteEvents::ExecuteHierarchy(over, pointer, ExecuteEvents::pointerDownHandler);
    if (!pressed) pressed = ExecuteEvents::GetEventHandler<IPointerClickHandler>(over);

    const float time = Time::unscaledTime();
    const bool continuesSeries = pressed == pointer->lastPress && time - pointer->clickTime < kMultiClickSeconds;
    pointer->clickCount = continuesSeries ? pointer->clickCount + 1 : 1;
    pointer->clickTime = time;
    pointer->SetPointerPress(pressed);
    pointer->rawPointerPress = over;

    pointer->pointerDrag = ExecuteEvents::GetEventHandler<IDragHandler>(over);
    ExecuteEvents::Execute(pointer->pointerDrag, pointer, ExecuteEvents::initializePotentialDrag);
}

void PointerInputModule::ProcessMove(const Ref<PointerEventData>& pointerEvent) {
    HandlePointerExitAndEnter(pointerEvent, pointerEvent->pointerCurrentRaycast.gameObject);
}

bool PointerInputModule::ShouldStartDrag(const Vector2& pressPos, const Vector2& currentPos, float threshold,
                                         bool useDragThreshold) {
    return !useDragThreshold || (pressPos - currentPos).sqrMagnitude() >= threshold * threshold;
}

static void ForgetPress(PointerEventData& pointer) {
    pointer.eligibleForClick = false;
    pointer.SetPointerPress(nullptr);
    pointer.rawPointerPress = nullptr;
}

void PointerInputModule::ProcessDrag(const Ref<PointerEventData>& pointerEvent) {
    PointerEventData& pointer = *pointerEvent;
    if (!pointer.IsPointerMoving() || !pointer.pointerDrag) return;
    const auto threshold = float(eventSystem()->pixelDragThreshold());
    if (!pointer.dragging &&
        ShouldStartDrag(pointer.pressPosition, pointer.position, threshold, pointer.useDragThreshold)) {
        ExecuteEvents::Execute(pointer.pointerDrag, pointerEvent, ExecuteEvents::beginDragHandler);
        pointer.dragging = true;
    }
    if (!pointer.dragging || !pointer.pointerDrag) return;
    if (pointer.pointerPress() != pointer.pointerDrag) { // a drag cancels the click of another object
        ExecuteEvents::Execute(pointer.pointerPress(), pointerEvent, ExecuteEvents::pointerUpHandler);
        ForgetPress(pointer);
    }
    ExecuteEvents::Execute(pointer.pointerDrag, pointerEvent, ExecuteEvents::dragHandler);
}

void PointerInputModule::SendRelease(const Ref<PointerEventData>& pointer) {
    const Ref<GameObject> over = pointer->pointerCurrentRaycast.gameObject;
    ExecuteEvents::Execute(pointer->pointerPress(), pointer, ExecuteEvents::pointerUpHandler);
    const Ref<GameObject> upHandler = ExecuteEvents::GetEventHandler<IPointerClickHandler>(over);
    if (pointer->pointerPress() == upHandler && pointer->eligibleForClick)
        ExecuteEvents::Execute(upHandler, pointer, ExecuteEvents::pointerClickHandler);
    else if (pointer->pointerDrag)
        ExecuteEvents::ExecuteHierarchy(over, pointer, ExecuteEvents::dropHandler);
    ForgetPress(*pointer);

    if (pointer->dragging) ExecuteEvents::Execute(pointer->pointerDrag, pointer, ExecuteEvents::endDragHandler);
    pointer->dragging = false;
    pointer->pointerDrag = nullptr;
}

// ---- the selection

void PointerInputModule::ClearSelection() {
    const Ref<BaseEventData> eventData = GetBaseEventData();
    // An exit handler may disable the event system, which calls this function again: it then finds no pointers.
    const auto pointers = std::exchange(m_PointerData, {});
    for (auto [id, pointer] : pointers) HandlePointerExitAndEnter(pointer, nullptr);
    eventSystem()->SetSelectedGameObject(nullptr, eventData);
}

void PointerInputModule::DeselectIfSelectionChanged(const Ref<GameObject>& currentOverGo,
                                                    const Ref<BaseEventData>& pointerEvent) {
    if (ExecuteEvents::GetEventHandler<ISelectHandler>(currentOverGo) != eventSystem()->currentSelectedGameObject())
        eventSystem()->SetSelectedGameObject(nullptr, pointerEvent);
}

String PointerInputModule::ToString() const {
    String text = Format("Pointer input module: {0}\n\n", GetType().name);
    for (auto [id, pointer] : m_PointerData) text += Format("Pointer {0}\n{1}\n", id, pointer->ToString());
    return text;
}

} // namespace UlmarEngine::EventSystems
