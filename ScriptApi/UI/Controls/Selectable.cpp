/*
 * Turns pointer, selection and canvas group events into a visual state, shows that state, and
 * moves the selection to neighbouring controls. The event handlers record what happened in
 * isPointerInside, isPointerDown and hasSelection, derive m_CurrentSelectionState from these
 * flags, and hand it to DoStateTransition. A changed setting such as the colours shows the stored
 * state again without deriving it anew. Enabled controls stand in the shared s_List, which
 * OnEnable and OnDisable maintain and FindSelectable searches.
 */
#include "ScriptApi/UI/Controls/Selectable.h"
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/UI/Image.h"
#include "ScriptApi/UI/Utilities/PooledComponents.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

using namespace EventSystems;

void Selectable::Describe(Description<Selectable>& type) {
    type.Class<UIBehaviour>("UlmarEngine.UI.Selectable");
    Implements<IMoveHandler, IPointerDownHandler, IPointerUpHandler, IPointerEnterHandler, IPointerExitHandler,
               ISelectHandler, IDeselectHandler>(type);
    // The list is shared by all controls, so a reset of the statics has to drop the references
    // collected before it.
    type.ResetStatics([] { s_List = {}; });
    type.Field("m_Navigation", &Selectable::m_Navigation, SerializeField());
    type.Field("m_Transition", &Selectable::m_Transition, SerializeField());
    type.Field("m_Colors", &Selectable::m_Colors, SerializeField());
    type.Field("m_SpriteState", &Selectable::m_SpriteState, SerializeField());
    type.Field("m_AnimationTriggers", &Selectable::m_AnimationTriggers, SerializeField());
    type.Field("m_Interactable", &Selectable::m_Interactable, SerializeField());
    type.Field("m_TargetGraphic", &Selectable::m_TargetGraphic, SerializeField());
    type.Property("navigation", &Selectable::navigation, &Selectable::SetNavigation);
    type.Property("transition", &Selectable::transition, &Selectable::SetTransition);
    type.Property("colors", &Selectable::colors, &Selectable::SetColors);
    type.Property("spriteState", &Selectable::spriteState, &Selectable::SetSpriteState);
    type.Property("animationTriggers", &Selectable::animationTriggers, &Selectable::SetAnimationTriggers);
    type.Property("interactable", &Selectable::interactable, &Selectable::SetInteractable);
    type.Property("targetGraphic", &Selectable::targetGraphic, &Selectable::SetTargetGraphic);
    type.Property("image", &Selectable::image, &Selectable::SetImage);
    type.Method("Select", &Selectable::Select);
    type.Method("OnSelect", &Selectable::OnSelect);
    type.Method("OnDeselect", &Selectable::OnDeselect);
}

void Selectable::SetInteractable(bool interactable) {
    if (SetPropertyUtility::SetStruct(m_Interactable, interactable)) OnSetProperty();
}
void Selectable::SetNavigation(const Navigation& navigation) {
    if (SetPropertyUtility::SetStruct(m_Navigation, navigation)) OnSetProperty();
}
void Selectable::SetTransition(Transition transition) {
    if (SetPropertyUtility::SetStruct(m_Transition, transition)) OnSetProperty();
}
void Selectable::SetColors(const ColorBlock& colors) {
    if (SetPropertyUtility::SetStruct(m_Colors, colors)) OnSetProperty();
}
void Selectable::SetSpriteState(const SpriteState& sprites) {
    if (SetPropertyUtility::SetStruct(m_SpriteState, sprites)) OnSetProperty();
}
void Selectable::SetAnimationTriggers(const Ref<AnimationTriggers>& triggers) {
    if (SetPropertyUtility::SetClass(m_AnimationTriggers, triggers)) OnSetProperty();
}
void Selectable::SetTargetGraphic(const Ref<Graphic>& graphic) {
    if (SetPropertyUtility::SetClass(m_TargetGraphic, graphic)) OnSetProperty();
}
Ref<Image> Selectable::image() const { return m_TargetGraphic.As<Image>(); }
// Unlike SetTargetGraphic, this starts no transition: the new image takes on the state at the next
// one.
void Selectable::SetImage(const Ref<Image>& image) { m_TargetGraphic = image; }
Ref<Animator> Selectable::animator() const { return GetComponent<Animator>(); }

void Selectable::Awake() {
    // Fills only an empty field, so a graphic that was assigned beforehand is kept.
    if (!m_TargetGraphic) m_TargetGraphic = GetComponent<Graphic>();
}
void Selectable::OnEnable() {
    s_List.Add(this);
    m_GroupsAllowInteraction = DoGroupsAllowInteraction(); // a group may have changed before this component existed
    // It may have been selected before, or while its window was closed: then no event comes any more.
    const Ref<EventSystem> eventSystem = EventSystem::current();
    hasSelection = eventSystem && eventSystem->currentSelectedGameObject() == gameObject();
    // Pressed is not considered: the pointer flags start as false, and InstantClearState resets
    // them whenever the control is disabled.
    m_CurrentSelectionState = hasSelection ? SelectionState::Highlighted : SelectionState::Normal;
    // Instant, so that a control that appears shows its state at once instead of fading into it.
    InternalEvaluateAndTransitionToSelectionState(true);
}
void Selectable::OnDisable() {
    // Matches by the identity of the record, so that exactly the entries of this object go.
    s_List.RemoveAll([this](const AnyRef& listed) { return listed.Record() == &Record(); });
    // Without this, a hover or press from before would still count after the next OnEnable.
    InstantClearState();
}

bool Selectable::DoGroupsAllowInteraction() const {
    // Climbs from the control itself towards the root and stops at the first level that forbids
    // interaction or ignores its parents. With a forbidding group on the grandparent the result is
    // false, but if a group on the parent allows interaction and ignores parent groups, the climb
    // ends there with true. Without any group the result is true.
    bool allow = true, isLastLevel = false;
    for (Ref<Transform> t = transform(); t && allow && !isLastLevel; t = t->parent())
        ForEachComponent<CanvasGroup>(*t, [&](const CanvasGroup& group) {
            // The loop condition is tested only between levels, so all groups on one object count,
            // even after one that ignores its parents.
            allow &= group.interactable();
            isLastLevel |= group.ignoreParentGroups();
        });
    return allow;
}

void Selectable::OnCanvasGroupChanged() {
    // Also runs after a change of parent. Only a change in the combined result refreshes the look.
    if (SetPropertyUtility::SetStruct(m_GroupsAllowInteraction, DoGroupsAllowInteraction())) OnSetProperty();
}

// ---- events

void Selectable::Select() {
    const Ref<EventSystem> eventSystem = EventSystem::current();
    // Does nothing while a selection change is under way, so a call from a select or deselect
    // handler starts no nested one.
    if (!eventSystem->alreadySelecting()) eventSystem->SetSelectedGameObject(gameObject());
}

void Selectable::OnPointerDown(const Ref<PointerEventData>& eventData) {
    if (!eventData->IsLeftButton()) return;
    // There is no event system if an earlier handler of this press has disabled it.
    const Ref<EventSystem> eventSystem = EventSystem::current();
    // With navigation mode None, a press does not select the control, though it still shows as
    // Pressed.
    if (eventSystem && IsInteractable() && m_Navigation.mode != Navigation::Mode::None)
        eventSystem->SetSelectedGameObject(gameObject(), eventData);
    // Recorded even if the control is not interactable; the Disabled look then covers the press.
    isPointerDown = true;
    EvaluateAndTransitionToSelectionState(eventData);
}
void Selectable::OnPointerUp(const Ref<PointerEventData>& eventData) {
    if (!eventData->IsLeftButton()) return;
    // isPointerInside is left to the enter and exit events, so a release over the control can
    // leave it highlighted.
    isPointerDown = false;
    EvaluateAndTransitionToSelectionState(eventData);
}
void Selectable::OnPointerEnter(const Ref<PointerEventData>& eventData) {
    isPointerInside = true;
    EvaluateAndTransitionToSelectionState(eventData);
}
void Selectable::OnPointerExit(const Ref<PointerEventData>& eventData) {
    // Leaving with the button held ends Pressed, which needs both pointer flags. isPointerDown
    // stays set, so coming back shows Pressed again.
    isPointerInside = false;
    EvaluateAndTransitionToSelectionState(eventData);
}
void Selectable::OnSelect(const Ref<BaseEventData>& eventData) {
    hasSelection = true;
    EvaluateAndTransitionToSelectionState(eventData);
}
void Selectable::OnDeselect(const Ref<BaseEventData>& eventData) {
    // From here on the pointer alone decides whether the control stays highlighted.
    hasSelection = false;
    EvaluateAndTransitionToSelectionState(eventData);
}

// ---- states

bool Selectable::IsHighlighted(const Ref<BaseEventData>& eventData) const {
    // Pressed takes precedence, so the tests below concern only a control that is not pressed.
    if (!IsActive() || IsPressed()) return false;
    if (hasSelection) return true;
    const auto pointer = eventData.As<PointerEventData>();
    // Other events do not tell where a press began, which leaves only the hover flag.
    if (!pointer) return isPointerInside;
    const bool wasPressedHere = pointer->pointerPress() == gameObject();
    if (isPointerDown) return wasPressedHere; // pressed, and the pointer has left the control
    // Hovering counts only if no press is going on or the press began here. When a press on one
    // button is dragged over a second one, pointerPress is the first, so the second stays Normal.
    return isPointerInside && (wasPressedHere || !pointer->pointerPress());
}

void Selectable::UpdateSelectionState(const Ref<BaseEventData>& eventData) {
    // Never stores Disabled; that is added only when the state is shown.
    if (IsPressed())
        m_CurrentSelectionState = SelectionState::Pressed;
    else
        m_CurrentSelectionState = IsHighlighted(eventData) ? SelectionState::Highlighted : SelectionState::Normal;
}

void Selectable::EvaluateAndTransitionToSelectionState(const Ref<BaseEventData>& eventData) {
    // An inactive control keeps just the flag that the handler has set. OnEnable works out the
    // state afresh.
    if (!IsActive()) return;
    UpdateSelectionState(eventData);
    InternalEvaluateAndTransitionToSelectionState(false);
}

void Selectable::InternalEvaluateAndTransitionToSelectionState(bool instant) {
    // Disabled covers the stored state without replacing it. A highlighted control that is made
    // non-interactable shows Disabled, and once it is interactable again it shows Highlighted
    // without needing a new event.
    DoStateTransition(IsActive() && !IsInteractable() ? SelectionState::Disabled : m_CurrentSelectionState, instant);
}

// ---- transitions

template <class State, class T> static T Pick(State state, const T& normal, const T& highlighted, const T& pressed,
                                              const T& disabled, const T& otherwise) {
    switch (state) {
    case State::Normal: return normal;
    case State::Highlighted: return highlighted;
    case State::Pressed: return pressed;
    case State::Disabled: return disabled;
    }
    // Reached only for a value outside the four states, as each case returns.
    return otherwise;
}

void Selectable::DoStateTransition(SelectionState state, bool instant) {
    // Nothing is shown on an inactive object; OnEnable brings the look up to date later.
    if (!gameObject()->activeInHierarchy()) return;
    const ColorBlock& c = m_Colors;
    const SpriteState& s = m_SpriteState;
    switch (m_Transition) {
    case Transition::None: return;
    case Transition::ColorTint: {
        const Color tint =
            Pick(state, c.normalColor, c.highlightedColor, c.pressedColor, c.disabledColor, Color::black());
        // The multiplier scales the chosen colour. By default, Disabled gives 200/255, about 0.78,
        // for red, green and blue and 128/255, about 0.5, for alpha, each times 1.
        return StartColorTween(tint * c.colorMultiplier, instant);
    }
    case Transition::SpriteSwap:
        // There is no sprite for Normal: the null picked for it takes the override away.
        return DoSpriteSwap(Pick(state, {}, s.highlightedSprite, s.pressedSprite, s.disabledSprite, {}));
    case Transition::Animation: {
        if (!m_AnimationTriggers) return;
        const AnimationTriggers& t = *m_AnimationTriggers;
        return TriggerAnimation(
            Pick(state, t.normalTrigger, t.highlightedTrigger, t.pressedTrigger, t.disabledTrigger, {}));
    }
    }
}

void Selectable::InstantClearState() {
    // Calls the effects directly below, because DoStateTransition would do nothing if the control
    // is being disabled by its game object becoming inactive.
    isPointerInside = isPointerDown = hasSelection = false;
    switch (m_Transition) {
    case Transition::None: return;
    // White rather than normalColor, so that no tint of the control remains on the graphic.
    case Transition::ColorTint: return StartColorTween(Color::white(), true);
    case Transition::SpriteSwap: return DoSpriteSwap(nullptr);
    case Transition::Animation:
        if (m_AnimationTriggers) TriggerAnimation(m_AnimationTriggers->normalTrigger);
    }
}

void Selectable::StartColorTween(const Color& targetColor, bool instant) {
    if (m_TargetGraphic) m_TargetGraphic->CrossFadeColor(targetColor, instant ? 0 : m_Colors.fadeDuration, true, true);
}

void Selectable::DoSpriteSwap(const Ref<Sprite>& newSprite) {
    if (const Ref<Image> target = image()) target->SetOverrideSprite(newSprite);
}

void Selectable::TriggerAnimation(const String& triggerName) {
    const Ref<Animator> target = animator();
    if (!m_AnimationTriggers || !target || !target->isActiveAndEnabled() || !target->runtimeAnimatorController())
        return;
    // Returns before the resets, so a state without a trigger leaves earlier triggers as they are.
    if (String::IsNullOrEmpty(triggerName)) return;
    const AnimationTriggers& t = *m_AnimationTriggers;
    // A trigger stays set until the animator uses it. Without the resets, one left over from a
    // quick change of state could fire after the new one.
    for (const String& name : {t.normalTrigger, t.pressedTrigger, t.highlightedTrigger, t.disabledTrigger})
        target->ResetTrigger(name);
    target->SetTrigger(triggerName);
}

// ---- navigation

/// Returns the point on the rectangle's edge in that direction, in local space; the origin for a null rectangle.
static Vector2 GetPointOnRectEdge(const Ref<RectTransform>& rect, Vector2 dir) {
    if (!rect) return Vector2::zero();
    // Scales the longer component to 1, which puts the point on the edge. For (0.6, 0.8) this
    // gives (0.75, 1), so on a 200 by 40 rectangle the point lies (75, 20) from the centre, on the
    // upper edge. A zero direction skips the division and yields the centre.
    if (dir != Vector2::zero()) dir /= Mathf::Max(Mathf::Abs(dir.x), Mathf::Abs(dir.y));
    return rect->rect().center() + Vector2::Scale(rect->rect().size(), dir * 0.5f);
}

Ref<Selectable> Selectable::FindSelectable(Vector3 dir) const {
    dir = dir.normalized();
    const Ref<Transform> own = transform();
    // The edge point is found in local space, so the world direction is first turned back by the
    // control's own rotation.
    const Vector3 localDir = Quaternion::Inverse(own->rotation()) * dir;
    const Vector3 start = own->TransformPoint(GetPointOnRectEdge(own.As<RectTransform>(), localDir));

    Ref<Selectable> best;
    float maxScore = -INFINITY;
    for (const Ref<Selectable>& candidate : s_List) {
        if (!candidate || &*candidate == this) continue;
        // Mode None takes a control out of the search as a target, too.
        if (!candidate->IsInteractable() || candidate->m_Navigation.mode == Navigation::Mode::None) continue;
        const Ref<Transform> place = candidate->transform();
        // The empty direction selects the candidate's centre, so distances run from this control's
        // edge to the other's centre.
        const Vector3 toCenter = place->TransformPoint(GetPointOnRectEdge(place.As<RectTransform>(), {})) - start;
        const float along = Vector3::Dot(dir, toCenter);
        // Drops what lies behind or exactly sideways. It also keeps the division below from
        // meeting a zero distance.
        if (along <= 0) continue;
        const float score = along / toCenter.sqrMagnitude(); // cosine of the angle, divided by the distance
        // A candidate 100 straight ahead scores 100/10000 = 0.01, and one 50 ahead and 50 aside
        // scores 50/5000 = 0.01 as well. Of equals, the earlier in s_List wins.
        if (score > maxScore) {
            maxScore = score;
            best = candidate;
        }
    }
    return best;
}

Ref<Selectable> Selectable::FindByMode(const Ref<Selectable>& explicitly, Navigation::Mode axis,
                                       const Vector3& localDir) const {
    // The assigned neighbour is returned unchecked, even if it is null; there is no search to fall
    // back on.
    if (m_Navigation.mode == Navigation::Mode::Explicit) return explicitly;
    // The mode is tested as bits, so a mode containing both axes passes for either. Directions
    // follow the control's rotation: turned by 90 degrees about z, its right searches along world
    // up.
    return int(m_Navigation.mode) & int(axis) ? FindSelectable(transform()->rotation() * localDir) : nullptr;
}
Ref<Selectable> Selectable::FindSelectableOnLeft() const {
    return FindByMode(m_Navigation.selectOnLeft, Navigation::Mode::Horizontal, Vector3::left());
}
Ref<Selectable> Selectable::FindSelectableOnRight() const {
    return FindByMode(m_Navigation.selectOnRight, Navigation::Mode::Horizontal, Vector3::right());
}
Ref<Selectable> Selectable::FindSelectableOnUp() const {
    return FindByMode(m_Navigation.selectOnUp, Navigation::Mode::Vertical, Vector3::up());
}
Ref<Selectable> Selectable::FindSelectableOnDown() const {
    return FindByMode(m_Navigation.selectOnDown, Navigation::Mode::Vertical, Vector3::down());
}

Ref<Selectable> Selectable::FindNeighbour(MoveDirection direction) const {
    // Goes through the virtual functions, so an override in a derived control also changes where
    // the arrow keys lead.
    switch (direction) {
    case MoveDirection::Left: return FindSelectableOnLeft();
    case MoveDirection::Up: return FindSelectableOnUp();
    case MoveDirection::Right: return FindSelectableOnRight();
    case MoveDirection::Down: return FindSelectableOnDown();
    default: return nullptr;
    }
}

static void Navigate(const Ref<AxisEventData>& eventData, const Ref<Selectable>& sel) {
    // An explicit neighbour need not be in s_List and may be inactive. In that case, or without a
    // neighbour, the selection stays where it is.
    if (sel && sel->IsActive()) eventData->SetSelectedObject(sel->gameObject());
}
void Selectable::OnMove(const Ref<AxisEventData>& eventData) { Navigate(eventData, FindNeighbour(eventData->moveDir)); }

} // namespace UlmarEngine::UI
