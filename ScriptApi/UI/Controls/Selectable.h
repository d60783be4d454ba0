/*
 * Keeps two kinds of data apart: described settings, such as colours and navigation, and running
 * state, such as the pointer flags and m_CurrentSelectionState. Event handlers change the flags
 * and call EvaluateAndTransitionToSelectionState, which derives the state again, while a setter
 * such as SetColors calls OnSetProperty, which only shows the stored state. Subclasses hook in at
 * the virtual members, for instance DoStateTransition for another look. An override of OnEnable or
 * OnDisable has to call the base version, which maintains the shared list.
 */
#pragma once
#include "ScriptApi/EventSystems/EventHandlers.h"
#include "ScriptApi/UI/Controls/AnimationTriggers.h"
#include "ScriptApi/UI/Controls/ColorBlock.h"
#include "ScriptApi/UI/Controls/Navigation.h"
#include "ScriptApi/UI/Controls/SpriteState.h"
#include "ScriptApi/UI/Graphic.h"

namespace UlmarEngine {
class Animator;
}

namespace UlmarEngine::UI {

class Image;
using EventSystems::AxisEventData, EventSystems::BaseEventData, EventSystems::PointerEventData;

/// Base class of the controls. It tracks the pointer and the selection, shows the resulting state, and finds the
/// neighbours that the arrow keys lead to.
class Selectable : public EventSystems::UIBehaviour,
                   public EventSystems::IMoveHandler,
                   public EventSystems::IPointerDownHandler,
                   public EventSystems::IPointerUpHandler,
                   public EventSystems::IPointerEnterHandler,
                   public EventSystems::IPointerExitHandler,
                   public EventSystems::ISelectHandler,
                   public EventSystems::IDeselectHandler {
public:
    static void Describe(Description<Selectable>& type);
    // This is the live list, not a copy: enabling or disabling a control inside a loop over it
    // changes it during the loop.
    static const List<Ref<Selectable>>& allSelectables() { return s_List; } ///< only enabled ones

    // The control's own setting, which can be true while IsInteractable() is false.
    bool interactable() const { return m_Interactable; }
    void SetInteractable(bool interactable);
    /// False also if a canvas group forbids interaction.
    virtual bool IsInteractable() const { return m_GroupsAllowInteraction && m_Interactable; }
    virtual void Select();

    // How the control shows its state
    enum class Transition { None, ColorTint, SpriteSwap, Animation };
    Transition transition() const { return m_Transition; }
    void SetTransition(Transition transition);
    // Returns a copy. To change one colour, edit the copy and pass it to SetColors, which also
    // refreshes the look.
    ColorBlock colors() const { return m_Colors; }
    void SetColors(const ColorBlock& colors);
    SpriteState spriteState() const { return m_SpriteState; }
    void SetSpriteState(const SpriteState& sprites);
    // Refers to the object in use, unlike colors(): a trigger name edited there counts from the
    // next transition on.
    Ref<AnimationTriggers> animationTriggers() const { return m_AnimationTriggers; }
    void SetAnimationTriggers(const Ref<AnimationTriggers>& triggers);
    Ref<Graphic> targetGraphic() const { return m_TargetGraphic; } ///< by default the graphic on the same game object
    void SetTargetGraphic(const Ref<Graphic>& graphic);
    Ref<Image> image() const; ///< the target graphic if that is an Image, else null
    void SetImage(const Ref<Image>& image);
    // Looked up at each call, not cached.
    Ref<Animator> animator() const;

    // Neighbours for the arrow keys; null if there is none
    Navigation navigation() const { return m_Navigation; }
    void SetNavigation(const Navigation& navigation);
    /// Finds the best neighbour in a world direction, by distance and angle.
    Ref<Selectable> FindSelectable(Vector3 dir) const;
    // A subclass can keep a direction for itself by returning null, as the selection then does not
    // move.
    virtual Ref<Selectable> FindSelectableOnLeft() const;
    virtual Ref<Selectable> FindSelectableOnRight() const;
    virtual Ref<Selectable> FindSelectableOnUp() const;
    virtual Ref<Selectable> FindSelectableOnDown() const;

    void OnMove(const Ref<AxisEventData>& eventData) override;
    void OnPointerDown(const Ref<PointerEventData>& eventData) override;
    void OnPointerUp(const Ref<PointerEventData>& eventData) override;
    void OnPointerEnter(const Ref<PointerEventData>& eventData) override;
    void OnPointerExit(const Ref<PointerEventData>& eventData) override;
    void OnSelect(const Ref<BaseEventData>& eventData) override;
    void OnDeselect(const Ref<BaseEventData>& eventData) override;

    // Raw input, recorded even while the control is not interactable. Writing a flag directly
    // changes no look until the next evaluation.
    bool isPointerInside = false, isPointerDown = false, hasSelection = false;

protected:
    enum class SelectionState { Normal, Highlighted, Pressed, Disabled };
    SelectionState currentSelectionState() const { return m_CurrentSelectionState; } ///< never Disabled
    // Only the colour tint heeds instant; sprites and triggers switch the same way in both cases.
    virtual void DoStateTransition(SelectionState state, bool instant);
    virtual void InstantClearState();
    bool IsHighlighted(const Ref<BaseEventData>& eventData) const;
    // Needs both flags, so a held press stops counting while the pointer is off the control.
    bool IsPressed() const { return IsActive() && isPointerInside && isPointerDown; }
    // Stores the state but shows nothing.
    void UpdateSelectionState(const Ref<BaseEventData>& eventData);
    void EvaluateAndTransitionToSelectionState(const Ref<BaseEventData>& eventData);
    void InternalEvaluateAndTransitionToSelectionState(bool instant);
    void OnSetProperty() { InternalEvaluateAndTransitionToSelectionState(false); }
    void StartColorTween(const Color& targetColor, bool instant);
    void DoSpriteSwap(const Ref<Sprite>& newSprite);
    void TriggerAnimation(const String& triggerName);
    // The pointer handlers of this class do not test this before they record a flag, so code that
    // acts on input has to ask for itself.
    bool TakesInput() const { return IsActive() && IsInteractable(); }
    Ref<Selectable> FindNeighbour(EventSystems::MoveDirection direction) const; ///< uses the four functions above

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    // An animation writes the fields without going through the setters, so the look is refreshed
    // here.
    void OnDidApplyAnimationProperties() override { OnSetProperty(); }
    void OnCanvasGroupChanged() override;
    // The new parents may carry other canvas groups.
    void OnTransformParentChanged() override { OnCanvasGroupChanged(); }

private:
    bool DoGroupsAllowInteraction() const;
    Ref<Selectable> FindByMode(const Ref<Selectable>& explicitly, Navigation::Mode axis, const Vector3& localDir) const;

    static inline List<Ref<Selectable>> s_List;
    Navigation m_Navigation = Navigation::defaultNavigation();
    Transition m_Transition = Transition::ColorTint;
    ColorBlock m_Colors = ColorBlock::defaultColorBlock();
    SpriteState m_SpriteState;
    // May be set to null; the transitions then trigger nothing.
    Ref<AnimationTriggers> m_AnimationTriggers = New<AnimationTriggers>();
    bool m_Interactable = true;
    Ref<Graphic> m_TargetGraphic;
    // Cached result of the climb through the parents, so that IsInteractable() stays cheap.
    // Renewed on enabling and when a group or the parent changes.
    bool m_GroupsAllowInteraction = true;
    SelectionState m_CurrentSelectionState = SelectionState::Normal;
};

} // namespace UlmarEngine::UI
