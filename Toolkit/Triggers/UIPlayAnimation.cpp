/*
 * Plays an Animation or an Animator when a UI event asks for it, and tells its own listeners when
 * playback ends. UIPlayTrigger filters the events and calls OnTriggered, while the drag and drop
 * handlers decide for themselves; both routes meet in Play. Play hands the work to an
 * ActiveAnimation, which calls OnFinished at the end. For hover and press triggers, `mActivated`
 * remembers the last direction, so that repeated events do not restart the animation.
 */
#include "Toolkit/Triggers/UIPlayAnimation.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Triggers/ActiveAnimation.h"

namespace UlmarEngine::Brix {

void UIPlayAnimation::Describe(Description<UIPlayAnimation>& type) {
    type.Class<UIPlayTrigger>("UIPlayAnimation");
    type.Field("target", &UIPlayAnimation::target);
    type.Field("animator", &UIPlayAnimation::animator);
    type.Field("clipName", &UIPlayAnimation::clipName);
    // The fields with an explicit template argument are inherited from UIPlayTrigger, so their
    // member pointers carry the base class in their type.
    type.Field<Trigger>("trigger", &UIPlayAnimation::trigger);
    type.Field<Direction>("playDirection", &UIPlayAnimation::playDirection);
    type.Field<bool>("resetOnPlay", &UIPlayAnimation::resetOnPlay);
    type.Field("clearSelection", &UIPlayAnimation::clearSelection);
    type.Field<EnableCondition>("ifDisabledOnPlay", &UIPlayAnimation::ifDisabledOnPlay);
    type.Field<DisableCondition>("disableWhenFinished", &UIPlayAnimation::disableWhenFinished);
    type.Field<EventDelegateList>("onFinished", &UIPlayAnimation::onFinished);
    type.Field<Ref<GameObject>>("eventReceiver", &UIPlayAnimation::eventReceiver);
    type.Field<String>("callWhenFinished", &UIPlayAnimation::callWhenFinished);
    type.Method("Play", &UIPlayAnimation::Play);
    type.Method("PlayForward", &UIPlayAnimation::PlayForward);
    type.Method("PlayReverse", &UIPlayAnimation::PlayReverse);
    type.Method("OnDragOver", &UIPlayAnimation::OnDragOver);
    type.Method("OnDragOut", &UIPlayAnimation::OnDragOut);
    type.Method("OnDrop", &UIPlayAnimation::OnDrop);
    type.Method("OnFinished", &UIPlayAnimation::OnFinished);
    type.ResetStatics([] { current = nullptr; });
}

// The highlight setting is read just once, so a later change on the button has no effect here.
void UIPlayAnimation::Awake() {
    UIPlayTrigger::Awake();
    if (const Ref<UIButton> button = GetComponent<UIButton>()) dragHighlight = button->dragHighlight;
}

// The target is disabled, as ActiveAnimation advances it.
void UIPlayAnimation::Start() {
    UIPlayTrigger::Start();
    // An Animator is searched for before an Animation, and neither search runs if one of the two
    // was assigned.
    if (!target && !animator) animator = GetComponentInChildren<Animator>();
    if (animator) {
        animator->SetEnabled(false);
        return;
    }
    if (!target) target = GetComponentInChildren<Animation>();
    if (target) target->SetEnabled(false);
}

void UIPlayAnimation::OnTriggered(Trigger event, bool state) {
    const bool isButtonEvent =
        event == Trigger::OnPress || event == Trigger::OnClick || event == Trigger::OnDoubleClick;
    // Hover and press have two states, so a repeat of the same state is skipped; a click replays
    // each time. The button check is limited to button events, as the others have no button to
    // check.
    if (!isButtonEvent || !CurrentPointer::IsSecondaryButton()) Play(state, dualState());
}

// Applies to two-state triggers only. An object dragged from elsewhere starts the animation only
// with a press trigger and a button that highlights on drag.
void UIPlayAnimation::OnDragOver() {
    if (!enabled() || !dualState()) return;
    if (CurrentPointer::IsDragging(gameObject()) || (dragHighlight && trigger == Trigger::OnPress)) PlayForward();
}

void UIPlayAnimation::OnDragOut() {
    if (enabled() && dualState() && !UICamera::IsHighlighted(gameObject())) PlayReverse();
}

// Undoes the forward play that OnDragOver may have started for an object dragged here from
// elsewhere.
void UIPlayAnimation::OnDrop() {
    if (enabled() && trigger == Trigger::OnPress && !CurrentPointer::IsDragging(gameObject())) PlayReverse();
}

void UIPlayAnimation::Play(bool forward, bool onlyIfDifferent) {
    if (!target && !animator) return;
    // The exchange stores the new state and yields the old one: with `mActivated` false,
    // Play(true) goes on, and a second Play(true) finds true and returns. If `onlyIfDifferent` is
    // false, `mActivated` is neither read nor changed.
    if (onlyIfDifferent && std::exchange(mActivated, forward) == forward) return;
    if (clearSelection && UICamera::selectedObject() == gameObject()) UICamera::SetSelectedObject(nullptr);

    // Playing backward negates the enum value, which needs Forward and Reverse to be opposite
    // numbers.
    const Direction direction = forward ? playDirection : Direction(-int(playDirection));
    // If both are set, the Animation wins over the Animator.
    const Ref<ActiveAnimation> player =
        target ? ActiveAnimation::Play(target, clipName, direction, ifDisabledOnPlay, disableWhenFinished)
               : ActiveAnimation::Play(animator, clipName, direction, ifDisabledOnPlay, disableWhenFinished);
    if (!player) return;
    // Has to follow Play, as Reset jumps to the start of the play begun last.
    if (resetOnPlay) player->Reset();
    // Play has emptied the player's list, so the callback is added again each time, after that
    // call, and only if someone is waiting for the end.
    if (!onFinished.empty() || eventReceiver)
        EventDelegate::Add(player->onFinished, {this, &UIPlayAnimation::OnFinished}, true);
}

// `current` is shared by all components of this class, so an end reported while another one's
// handlers run is not passed on.
void UIPlayAnimation::OnFinished() {
    if (current) return;
    const CurrentScope scope(current, this);
    NotifyFinished();
}

} // namespace UlmarEngine::Brix
