#pragma once
#include "ScriptApi/Object/DrivenRectTransformTracker.h"
#include "ScriptApi/UI/Controls/Selectable.h"

namespace UlmarEngine::UI {

/// Base of Slider and Scrollbar: a value that grows in one direction, and that changes by drags and by the arrow keys
/// of that axis. Automatic navigation leaves the control only by the keys of the other axis.
class DirectedSelectable : public Selectable,
                           public EventSystems::IDragHandler,
                           public EventSystems::IInitializePotentialDragHandler,
                           public ICanvasElement {
public:
    static void Describe(Description<DirectedSelectable>& type);
    enum class Direction { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

    virtual float value() const = 0;
    void SetValue(float value) { Set(value, true); }
    Direction direction() const { return m_Direction; }
    void SetDirection(Direction direction);
    /// Optionally flips its rectangle and those below it to match.
    void SetDirection(Direction direction, bool includeRectLayouts);

    Ref<Selectable> FindSelectableOnLeft() const override;
    Ref<Selectable> FindSelectableOnRight() const override;
    Ref<Selectable> FindSelectableOnUp() const override;
    Ref<Selectable> FindSelectableOnDown() const override;
    void OnMove(const Ref<AxisEventData>& eventData) override;
    void OnInitializePotentialDrag(const Ref<PointerEventData>& eventData) override; ///< turns the drag threshold off

    void Rebuild(CanvasUpdate) override {}
    Ref<Transform> transform() const override { return UIBehaviour::transform(); }
    bool IsDestroyed() const override { return UIBehaviour::IsDestroyed(); }

protected:
    enum Axis { Horizontal, Vertical }; // also the index into a Vector2
    Axis axis() const;
    bool reverseValue() const { return m_Direction == Direction::RightToLeft || m_Direction == Direction::TopToBottom; }
    bool MayDrag(const PointerEventData& eventData) const { return TakesInput() && eventData.IsLeftButton(); }
    /// Anchors a rectangle to the part of its parent between two fractions, along the control's direction. On the other
    /// axis it covers the whole parent.
    void PlaceAlongAxis(const Ref<RectTransform>& rect, float from, float to);
    static Ref<RectTransform> GetContainerOf(const Ref<RectTransform>& rect);

    virtual void Set(float input, bool sendCallback) = 0;
    virtual float stepSize() const = 0; ///< change of the value by one key press
    virtual void UpdateVisuals() = 0;
    void OnDisable() override;
    void OnRectTransformDimensionsChange() override;
    void OnDidApplyAnimationProperties() override;

    /// Described by the derived classes, which fixes its place among the stored fields.
    Direction m_Direction = Direction::LeftToRight;
    Vector2 m_Offset; // where the handle was grabbed, from its pivot (Slider) or its centre (Scrollbar)
    DrivenRectTransformTracker m_Tracker;

private:
    bool KeepsSelectionAlong(Axis along) const;
};

} // namespace UlmarEngine::UI
