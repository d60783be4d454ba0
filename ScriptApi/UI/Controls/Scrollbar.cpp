#include "ScriptApi/UI/Controls/Scrollbar.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

void Scrollbar::Describe(Description<Scrollbar>& type) {
    type.Class<DirectedSelectable>("UlmarEngine.UI.Scrollbar");
    type.Implements<IBeginDragHandler>();
    type.Field("m_HandleRect", &Scrollbar::m_HandleRect, SerializeField());
    type.Field<Direction>("m_Direction", &Scrollbar::m_Direction, SerializeField());
    type.Field("m_Value", &Scrollbar::m_Value, SerializeField());
    type.Field("m_Size", &Scrollbar::m_Size, SerializeField());
    type.Field("m_NumberOfSteps", &Scrollbar::m_NumberOfSteps, SerializeField());
    type.Field("m_OnValueChanged", &Scrollbar::m_OnValueChanged, SerializeField());
    type.Property("handleRect", &Scrollbar::handleRect, &Scrollbar::SetHandleRect);
    type.Property("size", &Scrollbar::size, &Scrollbar::SetSize);
    type.Property("numberOfSteps", &Scrollbar::numberOfSteps, &Scrollbar::SetNumberOfSteps);
    type.Property("onValueChanged", &Scrollbar::onValueChanged, &Scrollbar::SetOnValueChanged);
}
void Scrollbar::ScrollEvent::Describe(Description<ScrollEvent>& type) {
    type.Class<UlmarEvent>("UlmarEngine.UI.Scrollbar+ScrollEvent", Serializable());
}

void Scrollbar::OnEnable() {
    DirectedSelectable::OnEnable();
    UpdateCachedReferences();
    Set(m_Value, false);
    UpdateVisuals();
}
void Scrollbar::OnDisable() {
    isPointerDownAndNotDragging = false; // a disabled component gets no OnPointerUp
    DirectedSelectable::OnDisable();
}

// ---- value and handle

void Scrollbar::SetHandleRect(const Ref<RectTransform>& rect) {
    if (!SetPropertyUtility::SetClass(m_HandleRect, rect)) return;
    UpdateCachedReferences();
    UpdateVisuals();
}
void Scrollbar::SetSize(float size) {
    if (SetPropertyUtility::SetStruct(m_Size, Mathf::Clamp01(size))) UpdateVisuals();
}
void Scrollbar::SetNumberOfSteps(int32_t steps) {
    if (!SetPropertyUtility::SetStruct(m_NumberOfSteps, steps)) return;
    SetValue(m_Value);
    UpdateVisuals();
}

float Scrollbar::value() const {
    if (m_NumberOfSteps <= 1) return m_Value;
    const auto gaps = float(m_NumberOfSteps - 1);
    return Mathf::Round(m_Value * gaps) / gaps;
}

float Scrollbar::stepSize() const {
    constexpr float kFreeStep = 0.1f;
    return m_NumberOfSteps > 1 ? 1 / float(m_NumberOfSteps - 1) : kFreeStep;
}

void Scrollbar::Set(float input, bool sendCallback) {
    const float previous = std::exchange(m_Value, Mathf::Clamp01(input));
    if (AreEqual(previous, value())) return;
    UpdateVisuals();
    if (sendCallback) onValueChanged()->Invoke(value());
}

void Scrollbar::UpdateVisuals() {
    m_Tracker.Clear();
    const float movement = value() * (1 - m_Size);
    if (m_ContainerRect) PlaceAlongAxis(m_HandleRect, movement, movement + m_Size);
}

// ---- the pointer

static bool GetLocalPoint(const Ref<RectTransform>& rect, const PointerEventData& eventData, Vector2& local) {
    return rect && RectTransformUtility::ScreenPointToLocalPointInRectangle(rect, eventData.position,
                                                                            eventData.pressEventCamera(), local);
}

bool Scrollbar::IsOverHandle(const PointerEventData& eventData) const {
    return RectTransformUtility::RectangleContainsScreenPoint(m_HandleRect, eventData.position,
                                                              eventData.enterEventCamera());
}

void Scrollbar::OnPointerDown(const Ref<PointerEventData>& eventData) {
    if (!MayDrag(*eventData)) return;
    DirectedSelectable::OnPointerDown(eventData);
    if (!IsActive()) return; // a handler of the selection may have disabled it
    isPointerDownAndNotDragging = true;
    if (m_PointerDownRepeat != Coroutine()) StopCoroutine(m_PointerDownRepeat); // started by another finger
    m_PointerDownRepeat = StartCoroutine(ClickRepeat(eventData));
}
void Scrollbar::OnPointerUp(const Ref<PointerEventData>& eventData) {
    DirectedSelectable::OnPointerUp(eventData);
    isPointerDownAndNotDragging = false;
}

Coroutine Scrollbar::ClickRepeat(Ref<PointerEventData> eventData) {
    while (isPointerDownAndNotDragging) {
        PageTowards(*eventData);
        co_yield WaitForEndOfFrame();
    }
}

void Scrollbar::PageTowards(const PointerEventData& eventData) {
    Vector2 local;
    if (IsOverHandle(eventData) || !GetLocalPoint(m_HandleRect, eventData, local)) return;
    const bool isBefore = (local[axis()] < 0) != reverseValue();
    SetValue(isBefore ? value() - m_Size : value() + m_Size);
}

void Scrollbar::OnBeginDrag(const Ref<PointerEventData>& eventData) {
    isPointerDownAndNotDragging = false;
    if (!MayDrag(*eventData) || !m_ContainerRect) return;
    Vector2 local;
    const bool isGrabbed = IsOverHandle(*eventData) && GetLocalPoint(m_HandleRect, *eventData, local);
    m_Offset = isGrabbed ? local - m_HandleRect->rect().center() : Vector2::zero();
}

void Scrollbar::OnDrag(const Ref<PointerEventData>& eventData) {
    if (MayDrag(*eventData)) UpdateDrag(*eventData);
}

void Scrollbar::UpdateDrag(const PointerEventData& eventData) {
    Vector2 local;
    if (!m_HandleRect || !GetLocalPoint(m_ContainerRect, eventData, local)) return;
    const Rect track = m_ContainerRect->rect();
    const Vector2 handleCenter = local - m_Offset - track.position();
    const Vector2 handleCorner = handleCenter - (m_HandleRect->rect().size() - m_HandleRect->sizeDelta()) * 0.5f;
    const float remaining = track.size()[axis()] * (1 - m_Size);
    if (!(remaining > 0)) return;
    const float fraction = handleCorner[axis()] / remaining;
    SetValue(reverseValue() ? 1 - fraction : fraction);
}

} // namespace UlmarEngine::UI
