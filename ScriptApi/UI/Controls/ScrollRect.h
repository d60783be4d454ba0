#pragma once
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/UI/Controls/Scrollbar.h"

namespace UlmarEngine::UI {

/// Scrolls content inside its own rectangle, the view, by dragging and by the mouse wheel. Content that is let go
/// glides on, and springs back if it was pulled past an edge. A Mask on the same object hides what is outside the view.
class ScrollRect : public EventSystems::UIBehaviour,
                   public EventSystems::IInitializePotentialDragHandler,
                   public EventSystems::IBeginDragHandler,
                   public EventSystems::IEndDragHandler,
                   public EventSystems::IDragHandler,
                   public EventSystems::IScrollHandler,
                   public ICanvasElement {
public:
    static void Describe(Description<ScrollRect>& type);
    enum class MovementType { Unrestricted, Elastic, Clamped };
    class ScrollRectEvent : public Events::UlmarEvent<Vector2> {
    public:
        static void Describe(Description<ScrollRectEvent>& type);
    };

    Ref<RectTransform> content() const { return m_Content; }
    void SetContent(const Ref<RectTransform>& content) { m_Content = content; }
    bool horizontal() const { return m_Horizontal; }
    void SetHorizontal(bool allowed) { m_Horizontal = allowed; }
    bool vertical() const { return m_Vertical; }
    void SetVertical(bool allowed) { m_Vertical = allowed; }
    MovementType movementType() const { return m_MovementType; }
    void SetMovementType(MovementType type) { m_MovementType = type; }
    float elasticity() const { return m_Elasticity; } ///< time to spring back, roughly in seconds
    void SetElasticity(float seconds) { m_Elasticity = seconds; }
    bool inertia() const { return m_Inertia; }
    void SetInertia(bool inertia) { m_Inertia = inertia; }
    /// Fraction of the velocity that is left after a second.
    float decelerationRate() const { return m_DecelerationRate; }
    void SetDecelerationRate(float rate) { m_DecelerationRate = rate; }
    float scrollSensitivity() const { return m_ScrollSensitivity; } ///< units per step of the mouse wheel
    void SetScrollSensitivity(float units) { m_ScrollSensitivity = units; }
    Ref<Scrollbar> horizontalScrollbar() const { return m_HorizontalScrollbar; }
    void SetHorizontalScrollbar(const Ref<Scrollbar>& bar) { ReplaceScrollbar(0, bar); }
    Ref<Scrollbar> verticalScrollbar() const { return m_VerticalScrollbar; }
    void SetVerticalScrollbar(const Ref<Scrollbar>& bar) { ReplaceScrollbar(1, bar); }
    Ref<ScrollRectEvent> onValueChanged() const { return m_OnValueChanged; } ///< called at most once a frame
    void SetOnValueChanged(const Ref<ScrollRectEvent>& event) { m_OnValueChanged = event; }

    /// From 0 with the content's left or bottom edge in view, to 1 with the right or top edge.
    Vector2 normalizedPosition() { return {GetNormalizedPosition(0), GetNormalizedPosition(1)}; }
    void SetNormalizedPosition(const Vector2& position);
    float horizontalNormalizedPosition() { return GetNormalizedPosition(0); }
    void SetHorizontalNormalizedPosition(float value) { SetNormalizedPosition(value, 0); }
    float verticalNormalizedPosition() { return GetNormalizedPosition(1); }
    void SetVerticalNormalizedPosition(float value) { SetNormalizedPosition(value, 1); }
    Vector2 velocity() const { return m_Velocity; } ///< in units per second
    void SetVelocity(const Vector2& velocity) { m_Velocity = velocity; }
    virtual void StopMovement() { m_Velocity = Vector2::zero(); }

    bool IsActive() const override { return UIBehaviour::IsActive() && m_Content; }
    void OnInitializePotentialDrag(const Ref<PointerEventData>&) override { m_Velocity = Vector2::zero(); }
    void OnBeginDrag(const Ref<PointerEventData>& eventData) override;
    void OnDrag(const Ref<PointerEventData>& eventData) override;
    void OnEndDrag(const Ref<PointerEventData>& eventData) override;
    void OnScroll(const Ref<PointerEventData>& data) override;

    void Rebuild(CanvasUpdate executing) override;
    Ref<Transform> transform() const override { return UIBehaviour::transform(); }
    bool IsDestroyed() const override { return UIBehaviour::IsDestroyed(); }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnRectTransformDimensionsChange() override { m_HasRebuiltLayout = false; }
    virtual void LateUpdate();
    virtual void SetContentAnchoredPosition(Vector2 position);
    const Ref<RectTransform>& viewRect();

private:
    bool MovesAlong(int axis) const { return axis == 0 ? m_Horizontal : m_Vertical; }
    Ref<Scrollbar>& GetScrollbar(int axis) { return axis == 0 ? m_HorizontalScrollbar : m_VerticalScrollbar; }
    void ReplaceScrollbar(int axis, const Ref<Scrollbar>& bar);
    void ListenToScrollbar(int axis, bool listen);
    void UpdateScrollbars();
    float GetNormalizedPosition(int axis);
    void SetNormalizedPosition(float value, int axis);

    void EnsureLayoutHasRebuilt();
    void UpdateBounds();
    Matrix4x4 GetContentToView();
    Bounds GetBounds();
    void UpdatePrevData();
    Vector2 CalculateOffset(const Vector2& delta) const;
    static float RubberDelta(float overStretching, float viewSize);
    void Coast(const Vector2& offset, float deltaTime);

    Ref<RectTransform> m_Content;
    bool m_Horizontal = true, m_Vertical = true;
    MovementType m_MovementType = MovementType::Elastic;
    float m_Elasticity = 0.1f;
    bool m_Inertia = true;
    float m_DecelerationRate = 0.135f;
    float m_ScrollSensitivity = 1;
    Ref<Scrollbar> m_HorizontalScrollbar, m_VerticalScrollbar;
    Ref<ScrollRectEvent> m_OnValueChanged = New<ScrollRectEvent>();

    Vector2 m_PointerStartLocalCursor, m_ContentStartPosition; // at the start of the drag
    Ref<RectTransform> m_ViewRect;
    Bounds m_ContentBounds, m_ViewBounds; // in the view's space; the content's are enlarged to the view's size at least
    Vector2 m_Velocity;
    bool m_Dragging = false;
    int32_t m_DraggingPointer = 0; // its pointerId
    Vector2 m_PrevPosition;        // this and the next two hold what listeners were last told
    Bounds m_PrevContentBounds, m_PrevViewBounds;
    bool m_HasRebuiltLayout = false; // since the view was enabled or resized
    Array<Vector3> m_Corners = Array<Vector3>(4);
};

} // namespace UlmarEngine::UI
