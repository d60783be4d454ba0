#include "ScriptApi/UI/Controls/ScrollRect.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/UI/CanvasUpdateRegistry.h"

namespace UlmarEngine::UI {

static constexpr float kRubberStiffness = 0.55f; // part of a pull that the content follows just past the edge
static constexpr float kRestingSpeed = 1;        // in units per second; slower content stops
static constexpr float kVelocityTracking = 10; // per second; how fast the smoothed velocity approaches that of the drag
static constexpr float kLeastScrollbarMove = 0.01f; // in units; a smaller move only echoes the update of the scroll bar

void ScrollRect::Describe(Description<ScrollRect>& type) {
    using Self = ScrollRect;
    type.Class<UIBehaviour>("UlmarEngine.UI.ScrollRect", RequireComponent{&TypeOf<RectTransform>()});
    EventSystems::Implements<IInitializePotentialDragHandler, IBeginDragHandler, IEndDragHandler, IDragHandler,
                             IScrollHandler, ICanvasElement>(type);
    type.Field("m_Content", &Self::m_Content, SerializeField());
    type.Field("m_Horizontal", &Self::m_Horizontal, SerializeField());
    type.Field("m_Vertical", &Self::m_Vertical, SerializeField());
    type.Field("m_MovementType", &Self::m_MovementType, SerializeField());
    type.Field("m_Elasticity", &Self::m_Elasticity, SerializeField());
    type.Field("m_Inertia", &Self::m_Inertia, SerializeField());
    type.Field("m_DecelerationRate", &Self::m_DecelerationRate, SerializeField());
    type.Field("m_ScrollSensitivity", &Self::m_ScrollSensitivity, SerializeField());
    type.Field("m_HorizontalScrollbar", &Self::m_HorizontalScrollbar, SerializeField());
    type.Field("m_VerticalScrollbar", &Self::m_VerticalScrollbar, SerializeField());
    type.Field("m_OnValueChanged", &Self::m_OnValueChanged, SerializeField());
    type.Property("content", &Self::content, &Self::SetContent);
    type.Property("horizontal", &Self::horizontal, &Self::SetHorizontal);
    type.Property("vertical", &Self::vertical, &Self::SetVertical);
    type.Property("movementType", &Self::movementType, &Self::SetMovementType);
    type.Property("elasticity", &Self::elasticity, &Self::SetElasticity);
    type.Property("inertia", &Self::inertia, &Self::SetInertia);
    type.Property("decelerationRate", &Self::decelerationRate, &Self::SetDecelerationRate);
    type.Property("scrollSensitivity", &Self::scrollSensitivity, &Self::SetScrollSensitivity);
    type.Property("horizontalScrollbar", &Self::horizontalScrollbar, &Self::SetHorizontalScrollbar);
    type.Property("verticalScrollbar", &Self::verticalScrollbar, &Self::SetVerticalScrollbar);
    type.Property("onValueChanged", &Self::onValueChanged, &Self::SetOnValueChanged);
    type.Property<Vector2(), void(const Vector2&)>("normalizedPosition", &Self::normalizedPosition,
                                                   &Self::SetNormalizedPosition);
    type.Property("horizontalNormalizedPosition", &Self::horizontalNormalizedPosition,
                  &Self::SetHorizontalNormalizedPosition);
    type.Property("verticalNormalizedPosition", &Self::verticalNormalizedPosition,
                  &Self::SetVerticalNormalizedPosition);
    type.Property("velocity", &Self::velocity, &Self::SetVelocity);
    type.Method("StopMovement", &Self::StopMovement);
    type.Method("LateUpdate", &Self::LateUpdate);
}
void ScrollRect::ScrollRectEvent::Describe(Description<ScrollRectEvent>& type) {
    type.Class<UlmarEvent>("UlmarEngine.UI.ScrollRect+ScrollRectEvent", Serializable());
}

void ScrollRect::OnEnable() {
    for (int axis : {0, 1}) ListenToScrollbar(axis, true);
    CanvasUpdateRegistry::RegisterCanvasElementForLayoutRebuild(Ref(this));
}
void ScrollRect::OnDisable() {
    CanvasUpdateRegistry::UnRegisterCanvasElementForRebuild(Ref(this));
    for (int axis : {0, 1}) ListenToScrollbar(axis, false);
    m_HasRebuiltLayout = false;
    m_Dragging = false; // a disabled component gets no OnEndDrag
}

void ScrollRect::Rebuild(CanvasUpdate executing) {
    if (executing != CanvasUpdate::PostLayout) return;
    UpdateBounds();
    UpdateScrollbars();
    UpdatePrevData();
    m_HasRebuiltLayout = true;
}
void ScrollRect::EnsureLayoutHasRebuilt() {
    // Content that still has its layout for another size of the view may seem to have left it, and would spring back.
    if (m_HasRebuiltLayout || CanvasUpdateRegistry::IsRebuildingLayout()) return;
    Canvas::ForceUpdateCanvases();
    m_HasRebuiltLayout = IsActive(); // the content of a closed view is laid out only once it opens
}

// ---- bounds

const Ref<RectTransform>& ScrollRect::viewRect() {
    if (!m_ViewRect) m_ViewRect = transform().As<RectTransform>();
    return m_ViewRect;
}

/// Not by way of the world, where a window that grows from nothing has no size yet.
Matrix4x4 ScrollRect::GetContentToView() {
    Matrix4x4 toView = Matrix4x4::identity();
    for (Ref<Transform> at = m_Content; at != viewRect(); at = at->parent()) {
        if (!at) return viewRect()->worldToLocalMatrix() * m_Content->localToWorldMatrix();
        toView = Matrix4x4::TRS(at->localPosition(), at->localRotation(), at->localScale()) * toView;
    }
    return toView;
}

Bounds ScrollRect::GetBounds() {
    if (!m_Content) return {};
    m_Content->GetLocalCorners(m_Corners);
    const Matrix4x4 toView = GetContentToView();
    Bounds bounds(toView.MultiplyPoint3x4(m_Corners[0]), Vector3::zero());
    for (int i = 1; i < m_Corners.Count(); ++i) bounds.Encapsulate(toView.MultiplyPoint3x4(m_Corners[i]));
    return bounds;
}

void ScrollRect::UpdateBounds() {
    const Rect view = viewRect()->rect();
    m_ViewBounds = Bounds(view.center(), view.size());
    m_ContentBounds = GetBounds();
    if (!m_Content) return;
    for (int axis : {0, 1}) { // content smaller than the view counts as filling it, aligned by the pivot
        const float excess = m_ViewBounds.size()[axis] - m_ContentBounds.size()[axis];
        if (excess <= 0) continue;
        m_ContentBounds.center[axis] -= excess * (m_Content->pivot()[axis] - 0.5f);
        m_ContentBounds.extents[axis] = m_ViewBounds.extents[axis];
    }
}

void ScrollRect::UpdatePrevData() {
    m_PrevPosition = m_Content ? m_Content->anchoredPosition() : Vector2::zero();
    m_PrevViewBounds = m_ViewBounds;
    m_PrevContentBounds = m_ContentBounds;
}

/// Returns the move that would bring the content back to the view's edges after it has moved by delta. Its bounds are
/// at least as large as the view, so on each axis only one edge can be inside.
Vector2 ScrollRect::CalculateOffset(const Vector2& delta) const {
    Vector2 offset;
    if (m_MovementType == MovementType::Unrestricted) return offset;
    for (int axis : {0, 1}) {
        if (!MovesAlong(axis)) continue;
        const float toMin = m_ViewBounds.min()[axis] - (m_ContentBounds.min()[axis] + delta[axis]);
        const float toMax = m_ViewBounds.max()[axis] - (m_ContentBounds.max()[axis] + delta[axis]);
        offset[axis] = toMin < 0 ? toMin : Mathf::Max(toMax, 0.0f);
    }
    return offset;
}

void ScrollRect::SetContentAnchoredPosition(Vector2 position) {
    const Vector2 current = m_Content->anchoredPosition();
    for (int axis : {0, 1})
        if (!MovesAlong(axis)) position[axis] = current[axis];
    if (!(position != current)) return; // also returns for NaN, which can't be compared
    m_Content->SetAnchoredPosition(position);
    UpdateBounds();
}

// ---- the pointer

void ScrollRect::OnBeginDrag(const Ref<PointerEventData>& eventData) {
    if (!eventData->IsLeftButton() || !IsActive()) return;
    const bool isDraggedByAnother = m_Dragging && eventData->pointerId != m_DraggingPointer;
    if (isDraggedByAnother) return; // the content would jump back and forth between the fingers
    UpdateBounds();
    RectTransformUtility::ScreenPointToLocalPointInRectangle(viewRect(), eventData->position,
                                                             eventData->pressEventCamera(), m_PointerStartLocalCursor);
    m_ContentStartPosition = m_Content->anchoredPosition();
    m_Dragging = true;
    m_DraggingPointer = eventData->pointerId;
}

void ScrollRect::OnEndDrag(const Ref<PointerEventData>& eventData) {
    if (eventData->IsLeftButton() && eventData->pointerId == m_DraggingPointer) m_Dragging = false;
}

/// Returns how far the content follows a pull past the edge. It approaches the size of the view but never reaches it.
float ScrollRect::RubberDelta(float overStretching, float viewSize) {
    if (!(viewSize > 0)) return 0;
    return (1 - 1 / (Mathf::Abs(overStretching) * kRubberStiffness / viewSize + 1)) * viewSize *
           Mathf::Sign(overStretching);
}

void ScrollRect::OnDrag(const Ref<PointerEventData>& eventData) {
    if (!eventData->IsLeftButton() || !IsActive()) return;
    if (!m_Dragging) OnBeginDrag(eventData); // takes over from a finger that was lifted
    if (eventData->pointerId != m_DraggingPointer) return;
    Vector2 localCursor;
    if (!RectTransformUtility::ScreenPointToLocalPointInRectangle(viewRect(), eventData->position,
                                                                  eventData->pressEventCamera(), localCursor))
        return;
    UpdateBounds();
    Vector2 position = m_ContentStartPosition + (localCursor - m_PointerStartLocalCursor);
    const Vector2 offset = CalculateOffset(position - m_Content->anchoredPosition());
    position += offset;
    if (m_MovementType == MovementType::Elastic)
        for (int axis : {0, 1}) position[axis] -= RubberDelta(offset[axis], m_ViewBounds.size()[axis]);
    SetContentAnchoredPosition(position);
}

void ScrollRect::OnScroll(const Ref<PointerEventData>& data) {
    if (!IsActive()) return;
    EnsureLayoutHasRebuilt();
    UpdateBounds();
    Vector2 delta{data->scrollDelta.x, -data->scrollDelta.y};
    if (m_Horizontal != m_Vertical) { // with a single scroll axis, both directions of the wheel scroll it
        const int axis = m_Vertical ? 1 : 0, other = 1 - axis;
        if (Mathf::Abs(delta[other]) > Mathf::Abs(delta[axis])) delta[axis] = delta[other];
        delta[other] = 0;
    }
    delta *= m_ScrollSensitivity;
    if (m_MovementType == MovementType::Clamped) delta += CalculateOffset(delta);
    SetContentAnchoredPosition(m_Content->anchoredPosition() + delta);
    UpdateBounds();
}

// ---- each frame

/// Moves the content by one frame of gliding, or of springing back by the offset.
void ScrollRect::Coast(const Vector2& offset, float deltaTime) {
    const Vector2 before = m_Content->anchoredPosition();
    Vector2 position = before;
    for (int axis : {0, 1}) {
        float& speed = m_Velocity[axis];
        if (m_MovementType == MovementType::Elastic && offset[axis] != 0) {
            position[axis] =
                Mathf::SmoothDamp(before[axis], before[axis] + offset[axis], speed, m_Elasticity, INFINITY, deltaTime);
        } else if (m_Inertia) {
            speed *= Mathf::Pow(m_DecelerationRate, deltaTime);
            if (!(Mathf::Abs(speed) >= kRestingSpeed)) speed = 0;
            position[axis] += speed * deltaTime;
        } else {
            speed = 0;
        }
    }
    // Also when nothing moves but the content has shrunk.
    if (m_MovementType == MovementType::Clamped) position += CalculateOffset(position - before);
    SetContentAnchoredPosition(position);
}

void ScrollRect::LateUpdate() {
    if (!m_Content) return;
    EnsureLayoutHasRebuilt();
    UpdateBounds();
    const Vector2 offset = CalculateOffset(Vector2::zero());
    if (const float deltaTime = Time::unscaledDeltaTime(); deltaTime > 0) {
        if (!m_Dragging && (offset != Vector2::zero() || m_Velocity != Vector2::zero())) Coast(offset, deltaTime);
        if (m_Dragging && m_Inertia) {
            const Vector2 newVelocity = (m_Content->anchoredPosition() - m_PrevPosition) / deltaTime;
            m_Velocity = Vector2::Lerp(m_Velocity, newVelocity, deltaTime * kVelocityTracking);
        }
    }
    if (m_ViewBounds == m_PrevViewBounds && m_ContentBounds == m_PrevContentBounds &&
        m_Content->anchoredPosition() == m_PrevPosition)
        return;
    UpdateScrollbars();
    UpdatePrevData();
    if (!IsDestroyed()) onValueChanged()->Invoke(normalizedPosition());
    const bool hasListenerScrolled = m_Content && m_Content->anchoredPosition() != m_PrevPosition; // as to a limit
    if (hasListenerScrolled) UpdateScrollbars();
    UpdatePrevData();
}

// ---- scroll bars and the normalized position

void ScrollRect::ListenToScrollbar(int axis, bool listen) {
    const Ref<Scrollbar>& bar = GetScrollbar(axis);
    if (!bar) return;
    const Events::UlmarAction<float> listener(this, axis == 0 ? &ScrollRect::SetHorizontalNormalizedPosition
                                                              : &ScrollRect::SetVerticalNormalizedPosition);
    bar->onValueChanged()->RemoveListener(listener);
    if (listen) bar->onValueChanged()->AddListener(listener);
}

void ScrollRect::ReplaceScrollbar(int axis, const Ref<Scrollbar>& bar) {
    ListenToScrollbar(axis, false);
    GetScrollbar(axis) = bar;
    ListenToScrollbar(axis, true);
}

void ScrollRect::UpdateScrollbars() {
    for (int axis : {0, 1}) {
        const Ref<Scrollbar> bar = GetScrollbar(axis);
        if (!bar || IsDestroyed()) continue;
        bar->SetValue(GetNormalizedPosition(axis)); // the bar's event may bring the content back to the edge
        const float contentSize = m_ContentBounds.size()[axis], pastEdge = Mathf::Abs(CalculateOffset({})[axis]);
        bar->SetSize(contentSize > 0 ? (m_ViewBounds.size()[axis] - pastEdge) / contentSize : 1);
    }
}

float ScrollRect::GetNormalizedPosition(int axis) {
    UpdateBounds();
    const float hidden = m_ContentBounds.size()[axis] - m_ViewBounds.size()[axis];
    const float scrolled = m_ViewBounds.min()[axis] - m_ContentBounds.min()[axis];
    if (hidden > 0) return scrolled / hidden;
    return scrolled > 0 ? 1 : 0;
}

void ScrollRect::SetNormalizedPosition(const Vector2& position) {
    for (int axis : {0, 1}) SetNormalizedPosition(position[axis], axis);
}

void ScrollRect::SetNormalizedPosition(float value, int axis) {
    EnsureLayoutHasRebuilt();
    if (!m_Content) return;
    UpdateBounds();
    const float hidden = m_ContentBounds.size()[axis] - m_ViewBounds.size()[axis];
    const float move = m_ViewBounds.min()[axis] - value * hidden - m_ContentBounds.min()[axis];
    if (!(Mathf::Abs(move) > kLeastScrollbarMove)) return;
    Vector3 localPosition = m_Content->localPosition();
    localPosition[axis] += move;
    m_Content->SetLocalPosition(localPosition);
    m_Velocity[axis] = 0;
    UpdateBounds();
}

} // namespace UlmarEngine::UI
