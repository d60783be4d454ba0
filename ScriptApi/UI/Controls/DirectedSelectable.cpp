/*
 * Shared base for controls whose value runs along one axis, in either direction. The direction
 * yields an axis and a reversed flag, and both the anchors set by PlaceAlongAxis and the meaning
 * of the movement keys follow from these two. A new direction leads to UpdateVisuals, as do a
 * resize and animated properties while the control is active.
 */
#include "ScriptApi/UI/Controls/DirectedSelectable.h"
#include "ScriptApi/Object/RectTransformUtility.h"

namespace UlmarEngine::UI {

using EventSystems::MoveDirection;

void DirectedSelectable::Describe(Description<DirectedSelectable>& type) {
    using Self = DirectedSelectable;
    type.Class<Selectable>("UlmarEngine.UI.DirectedSelectable");
    EventSystems::Implements<IDragHandler, IInitializePotentialDragHandler, ICanvasElement>(type);
    type.Property("value", &Self::value, &Self::SetValue);
    type.Property<Direction() const, void(Direction)>("direction", &Self::direction, &Self::SetDirection);
    type.Method<void(Direction, bool)>("SetDirection", &Self::SetDirection);
}

DirectedSelectable::Axis DirectedSelectable::axis() const {
    return m_Direction == Direction::BottomToTop || m_Direction == Direction::TopToBottom ? Vertical : Horizontal;
}

void DirectedSelectable::SetDirection(Direction direction) {
    // The exchange stores the new direction and returns the old one, so setting the same direction
    // again costs no update.
    if (std::exchange(m_Direction, direction) != direction) UpdateVisuals();
}

void DirectedSelectable::SetDirection(Direction direction, bool includeRectLayouts) {
    // Both must be read before SetDirection overwrites the direction they are compared with below.
    const Axis oldAxis = axis();
    const bool oldReverse = reverseValue();
    SetDirection(direction);
    if (!includeRectLayouts) return;
    const auto rect = transform().As<RectTransform>();
    if (axis() != oldAxis) RectTransformUtility::FlipLayoutAxes(rect, true, true);
    // Mirrors along the new axis, so it has to follow the swap of axes. A change of axis alone
    // needs no mirroring.
    if (reverseValue() != oldReverse) RectTransformUtility::FlipLayoutOnAxis(rect, axis(), true, true);
    UpdateVisuals(); // the flips have changed the anchors of the fill and the handle, which SetDirection had set
}

Ref<RectTransform> DirectedSelectable::GetContainerOf(const Ref<RectTransform>& rect) {
    return rect ? rect->parent().As<RectTransform>() : nullptr;
}

void DirectedSelectable::PlaceAlongAxis(const Ref<RectTransform>& rect, float from, float to) {
    if (!rect) return;
    // Marks the anchors as driven by this control until OnDisable clears the tracker.
    m_Tracker.Add(this, rect, DrivenTransformProperties::Anchors);
    Vector2 anchorMin = Vector2::zero(), anchorMax = Vector2::one();
    // Reversing swaps the two ends as well as mirroring them, which keeps min below max: 0 to 0.3
    // becomes 0.7 to 1. Across the axis the rect keeps the full span from 0 to 1.
    anchorMin[axis()] = reverseValue() ? 1 - to : from;
    anchorMax[axis()] = reverseValue() ? 1 - from : to;
    rect->SetAnchorMin(anchorMin);
    rect->SetAnchorMax(anchorMax);
}

void DirectedSelectable::OnDisable() {
    m_Tracker.Clear();
    Selectable::OnDisable();
}
void DirectedSelectable::OnRectTransformDimensionsChange() {
    if (IsActive()) UpdateVisuals();
}
void DirectedSelectable::OnDidApplyAnimationProperties() {
    Selectable::OnDidApplyAnimationProperties();
    if (IsActive()) UpdateVisuals();
}
void DirectedSelectable::OnInitializePotentialDrag(const Ref<PointerEventData>& eventData) {
    // Lets a drag begin with the first small movement, so the value follows the pointer at once.
    eventData->useDragThreshold = false;
}

// ---- the keys

bool DirectedSelectable::KeepsSelectionAlong(Axis along) const {
    // With automatic navigation, no neighbour is reported along the control's own axis, which
    // leaves those keys free to change the value.
    return navigation().mode == Navigation::Mode::Automatic && axis() == along;
}
Ref<Selectable> DirectedSelectable::FindSelectableOnLeft() const {
    return KeepsSelectionAlong(Horizontal) ? nullptr : Selectable::FindSelectableOnLeft();
}
Ref<Selectable> DirectedSelectable::FindSelectableOnRight() const {
    return KeepsSelectionAlong(Horizontal) ? nullptr : Selectable::FindSelectableOnRight();
}
Ref<Selectable> DirectedSelectable::FindSelectableOnUp() const {
    return KeepsSelectionAlong(Vertical) ? nullptr : Selectable::FindSelectableOnUp();
}
Ref<Selectable> DirectedSelectable::FindSelectableOnDown() const {
    return KeepsSelectionAlong(Vertical) ? nullptr : Selectable::FindSelectableOnDown();
}

void DirectedSelectable::OnMove(const Ref<AxisEventData>& eventData) {
    const MoveDirection move = eventData->moveDir;
    const MoveDirection up = axis() == Horizontal ? MoveDirection::Right : MoveDirection::Up;
    const MoveDirection down = axis() == Horizontal ? MoveDirection::Left : MoveDirection::Down;
    if (!TakesInput() || (move != up && move != down) || FindNeighbour(move)) return Selectable::OnMove(eventData);
    // Moves the value the way the key points on the screen. At 0.5 with a step of 0.1, Right gives
    // 0.6, or 0.4 if reversed.
    SetValue((move == up) != reverseValue() ? value() + stepSize() : value() - stepSize());
}

} // namespace UlmarEngine::UI
