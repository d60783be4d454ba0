#pragma once
#include "ScriptApi/Object/DrivenRectTransformTracker.h"
#include "ScriptApi/UI/Controls/Selectable.h"

namespace UlmarEngine::UI {

/// What Slider and Scrollbar share: a value that grows in one direction, and that follows drags and the keys of that
/// axis. Automatic navigation leaves it only across the axis.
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
    void SetDirection(Direction direction, bool includeRectLayouts); ///< can turn the rectangles here and below with it

    Ref<Selectable> FindSelectableOnLeft() const override;
    Ref<Selectable> FindSelectableOnRight() const override;
    Ref<Selectable> FindSelectableOnUp() const override;
    Ref<Selectable> FindSelectableOnDown() const override;
    void OnMove(const Ref<AxisEventData>& eventData) override;
    void OnInitializePotentialDrag(const Ref<PointerEventData>& eventData) override; ///< it drags from the first pixel

    void Rebuild(CanvasUpdate) override {}
    Ref<Transform> transform() const override { return UIBehaviour::transform(); }
    bool IsDestroyed() const override { return UIBehaviour::IsDestroyed(); }

protected:
    enum Axis { Horizontal, Vertical }; // indices of a Vector2
    Axis axis() const;
    bool reverseValue() const { return m_Direction == Direction::RightToLeft || m_Direction == Direction::TopToBottom; }
    bool MayDrag(const PointerEventData& eventData) const { return TakesInput() && eventData.IsLeftButton(); }
    /// Anchors it across all of its parent, and from `from` to `to` of it, counted in the control's direction.
    void PlaceAlongAxis(const Ref<RectTransform>& rect, float from, float to);
    static Ref<RectTransform> GetContainerOf(const Ref<RectTransform>& rect);

    virtual void Set(float input, bool sendCallback) = 0;
    virtual float stepSize() const = 0; ///< of one key press
    virtual void UpdateVisuals() = 0;
    void OnDisable() override;
    void OnRectTransformDimensionsChange() override;

    Direction m_Direction = Direction::LeftToRight; // the derived classes describe it, among their own fields
    Vector2 m_Offset;                               // where the handle was grabbed
    DrivenRectTransformTracker m_Tracker;

private:
    bool KeepsSelectionAlong(Axis along) const;
};

} // namespace UlmarEngine::UI
