/*
 * Converts a value between two limits into anchors for a fill and a handle, and pointer positions
 * back into a value. Set limits and rounds the value, stores it, redraws and then reports it.
 * Drawing and dragging both work with the fraction from 0 to 1, so they do not depend on the
 * actual limits. The parents of the fill and the handle are cached as containers and have to be
 * renewed before a redraw when a rectangle changes.
 */
#include "ScriptApi/UI/Controls/Slider.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/UI/Image.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

void Slider::Describe(Description<Slider>& type) {
    type.Class<DirectedSelectable>("UlmarEngine.UI.Slider");
    type.Field("m_FillRect", &Slider::m_FillRect, SerializeField());
    type.Field("m_HandleRect", &Slider::m_HandleRect, SerializeField());
    type.Field<Direction>("m_Direction", &Slider::m_Direction, SerializeField());
    type.Field("m_MinValue", &Slider::m_MinValue, SerializeField());
    type.Field("m_MaxValue", &Slider::m_MaxValue, SerializeField());
    type.Field("m_WholeNumbers", &Slider::m_WholeNumbers, SerializeField());
    type.Field("m_Value", &Slider::m_Value, SerializeField());
    type.Field("m_OnValueChanged", &Slider::m_OnValueChanged, SerializeField());
    type.Property("fillRect", &Slider::fillRect, &Slider::SetFillRect);
    type.Property("handleRect", &Slider::handleRect, &Slider::SetHandleRect);
    type.Property("minValue", &Slider::minValue, &Slider::SetMinValue);
    type.Property("maxValue", &Slider::maxValue, &Slider::SetMaxValue);
    type.Property("wholeNumbers", &Slider::wholeNumbers, &Slider::SetWholeNumbers);
    type.Property("normalizedValue", &Slider::normalizedValue, &Slider::SetNormalizedValue);
    type.Property("onValueChanged", &Slider::onValueChanged, &Slider::SetOnValueChanged);
}
void Slider::SliderEvent::Describe(Description<SliderEvent>& type) {
    type.Class<UlmarEvent>("UlmarEngine.UI.Slider+SliderEvent", Serializable());
}

void Slider::OnEnable() {
    DirectedSelectable::OnEnable();
    // Has to come before ApplyLimits, which draws into the cached containers.
    UpdateCachedReferences();
    // Enabling sends no event, even if the stored value has to be brought within the limits.
    ApplyLimits(false);
}

// ---- the value

void Slider::SetMinValue(float value) {
    if (SetPropertyUtility::SetStruct(m_MinValue, value)) ApplyLimits(true);
}
void Slider::SetMaxValue(float value) {
    if (SetPropertyUtility::SetStruct(m_MaxValue, value)) ApplyLimits(true);
}
void Slider::SetWholeNumbers(bool whole) {
    if (SetPropertyUtility::SetStruct(m_WholeNumbers, whole)) ApplyLimits(true);
}
void Slider::ApplyLimits(bool sendCallback) {
    Set(m_Value, sendCallback);
    // Set redraws only if the value changes, but new limits move an unchanged value too: 5 lies at
    // 0.5 between 0 and 10, and at 0.25 between 0 and 20.
    UpdateVisuals();
}

float Slider::normalizedValue() const {
    // Equal limits leave no range to divide by, so the fraction is 0.
    return Mathf::Approximately(m_MinValue, m_MaxValue) ? 0 : Mathf::InverseLerp(m_MinValue, m_MaxValue, value());
}

float Slider::stepSize() const {
    constexpr float kStepOfRange = 0.1f;
    // Between 0 and 50 a step is 5; with whole numbers it is 1 whatever the range.
    return m_WholeNumbers ? 1 : (m_MaxValue - m_MinValue) * kStepOfRange;
}

void Slider::Set(float input, bool sendCallback) {
    float newValue = Mathf::Clamp(input, m_MinValue, m_MaxValue);
    if (m_WholeNumbers) newValue = Mathf::Round(newValue);
    // An unchanged value ends here, which also stops a listener that sets the same value again
    // from causing another event.
    if (!SetPropertyUtility::SetStruct(m_Value, newValue)) return;
    // Redraws before the event, so that listeners find the fill and handle already in place.
    UpdateVisuals();
    if (sendCallback) onValueChanged()->Invoke(newValue);
}

// ---- fill and handle

void Slider::SetRect(Ref<RectTransform>& current, const Ref<RectTransform>& rect) {
    if (!SetPropertyUtility::SetClass(current, rect)) return;
    UpdateCachedReferences();
    UpdateVisuals();
}

void Slider::UpdateCachedReferences() {
    // Cached because UpdateVisuals needs it at each change of the value.
    m_FillImage = m_FillRect ? m_FillRect->GetComponent<Image>() : nullptr;
    // A rectangle that has lost its parent keeps its last container.
    if (!m_FillRect || m_FillRect->parent()) m_FillContainerRect = GetContainerOf(m_FillRect);
    if (!m_HandleRect || m_HandleRect->parent()) m_HandleContainerRect = GetContainerOf(m_HandleRect);
}

void Slider::UpdateVisuals() {
    m_Tracker.Clear();
    const float fraction = normalizedValue();
    if (m_FillContainerRect) {
        const bool imageFills = m_FillImage && m_FillImage->type() == Image::Type::Filled;
        if (imageFills) m_FillImage->SetFillAmount(fraction);
        // A Filled image shows the fraction itself, so its rectangle spans the whole container.
        // Otherwise the rectangle ends at the fraction, 0.3 of the way for 0.3.
        PlaceAlongAxis(m_FillRect, 0, imageFills ? 1 : fraction);
    }
    // Both ends get the same fraction, so the handle is moved along the axis but not stretched.
    if (m_HandleContainerRect) PlaceAlongAxis(m_HandleRect, fraction, fraction);
}

// ---- the pointer

void Slider::OnPointerDown(const Ref<PointerEventData>& eventData) {
    if (!MayDrag(*eventData)) return;
    DirectedSelectable::OnPointerDown(eventData);
    // Clears the offset of the previous press, which would otherwise shift a press beside the
    // handle.
    m_Offset = Vector2::zero();
    const Vector2 pointer = eventData->position;
    // A press on the handle only records where it was gripped. The value stays, and the handle
    // does not jump to the pointer.
    if (m_HandleContainerRect && m_HandleRect &&
        RectTransformUtility::RectangleContainsScreenPoint(m_HandleRect, pointer, eventData->enterEventCamera()))
        RectTransformUtility::ScreenPointToLocalPointInRectangle(m_HandleRect, pointer, eventData->pressEventCamera(),
                                                                 m_Offset);
    else
        UpdateDrag(*eventData, eventData->pressEventCamera());
}

void Slider::OnDrag(const Ref<PointerEventData>& eventData) {
    if (MayDrag(*eventData)) UpdateDrag(*eventData, eventData->pressEventCamera());
}

void Slider::UpdateDrag(const PointerEventData& eventData, const Ref<Camera>& cam) {
    // The handle's container is preferred as the track; the fill's serves a slider without a
    // handle.
    const Ref<RectTransform> clickRect = m_HandleContainerRect ? m_HandleContainerRect : m_FillContainerRect;
    if (!clickRect) return;
    const Rect track = clickRect->rect();
    const float length = track.size()[axis()];
    Vector2 local;
    // Written as a negation so that a length that is not a number is rejected along with zero and
    // negative ones.
    if (!(length > 0) ||
        !RectTransformUtility::ScreenPointToLocalPointInRectangle(clickRect, eventData.position, cam, local))
        return;
    // On a track 200 long that starts at -100, a pointer at 20 with a grip offset of 10 gives (20
    // + 100 - 10) / 200 = 0.55. Beyond the ends the fraction stays at 0 or 1.
    const float fraction = Mathf::Clamp01((local - track.position() - m_Offset)[axis()] / length);
    // A reversed slider counts from the other end: 0.55 becomes 0.45, which is 4.5 between 0 and
    // 10.
    SetNormalizedValue(reverseValue() ? 1 - fraction : fraction);
}

} // namespace UlmarEngine::UI
