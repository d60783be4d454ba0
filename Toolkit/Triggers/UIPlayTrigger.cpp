/*
 * Provides the shared base for components that start something on a UI event. Each event is
 * offered with its state, and if it fits the chosen trigger, the derived class gets it through
 * OnTriggered. OnEnable brings the state up to date after a time of inactivity and listens to a
 * toggle beside it, which OnDisable stops. Derived classes call NotifyFinished once their playback
 * ends.
 */
#include "Toolkit/Triggers/UIPlayTrigger.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Tweens/LegacyMessage.h"

namespace UlmarEngine::Brix {

using AnimationOrTween::Trigger;

void UIPlayTrigger::Describe(Description<UIPlayTrigger>& type) {
    type.Class<ScriptBehaviour>("UIPlayTrigger");
    type.Method("Awake", &UIPlayTrigger::Awake);
    type.Method("Start", &UIPlayTrigger::Start);
    type.Method("OnEnable", &UIPlayTrigger::OnEnable);
    type.Method("OnDisable", &UIPlayTrigger::OnDisable);
    type.Method("OnHover", &UIPlayTrigger::OnHover);
    type.Method("OnPress", &UIPlayTrigger::OnPress);
    type.Method("OnSelect", &UIPlayTrigger::OnSelect);
    type.Method("OnClick", &UIPlayTrigger::OnClick);
    type.Method("OnDoubleClick", &UIPlayTrigger::OnDoubleClick);
    type.Method("OnToggle", &UIPlayTrigger::OnToggle);
}

/// Returns the trigger that reacts to this state of the event only.
static Trigger GetHalfTrigger(Trigger event, bool state) {
    switch (event) {
    case Trigger::OnHover: return state ? Trigger::OnHoverTrue : Trigger::OnHoverFalse;
    case Trigger::OnPress: return state ? Trigger::OnPressTrue : Trigger::OnPressFalse;
    case Trigger::OnSelect: return state ? Trigger::OnSelectTrue : Trigger::OnSelectFalse;
    case Trigger::OnActivate: return state ? Trigger::OnActivateTrue : Trigger::OnActivateFalse;
    // Events without two states, such as clicks, stand for themselves.
    default: return event;
    }
}

// A trigger matches both states of its event or just one half: OnPress accepts press and release,
// while OnPressTrue accepts only OnPress with state true.
void UIPlayTrigger::Offer(Trigger event, bool state) {
    if (enabled() && (trigger == event || trigger == GetHalfTrigger(event, state))) OnTriggered(event, state);
}

// Valid handlers in `onFinished` take precedence over the receiver and its message, so that the
// end is not reported twice.
void UIPlayTrigger::Awake() {
    if (!eventReceiver || !EventDelegate::IsValid(onFinished)) return;
    eventReceiver = nullptr;
    callWhenFinished = nullptr;
}

void UIPlayTrigger::OnEnable() {
    // Skipped until the component has started, as derived classes may look up what they play in
    // Start.
    if (mStarted) OnHover(UICamera::IsHighlighted(gameObject()));
    if (mActivated && !UICamera::IsPressed(gameObject())) OnPress(false); // the release found it inactive
    // Comes after the catch-up calls above, since the release check still needs the old
    // `mActivated`. The new value tells UIPlayAnimation::Play which state counts as a repeat.
    if (UICamera::currentTouch) {
        if (trigger == Trigger::OnPress || trigger == Trigger::OnPressTrue)
            mActivated = CurrentPointer::HasPressed(gameObject());
        if (trigger == Trigger::OnHover || trigger == Trigger::OnHoverTrue)
            mActivated = CurrentPointer::IsOver(gameObject());
    }
    if (const Ref<UIToggle> toggle = GetComponent<UIToggle>())
        EventDelegate::Add(toggle->onChange, {this, &UIPlayTrigger::OnToggle});
}

void UIPlayTrigger::OnDisable() {
    if (const Ref<UIToggle> toggle = GetComponent<UIToggle>())
        EventDelegate::Remove(toggle->onChange, {this, &UIPlayTrigger::OnToggle});
}

// Reads the value from the toggle that is running its handlers, and does nothing when called
// outside of such a run.
void UIPlayTrigger::OnToggle() {
    if (UIToggle::current) Offer(Trigger::OnActivate, UIToggle::current->value());
}

// Handlers run before the message is sent. The receiver is then forgotten, so it hears of one end
// only.
void UIPlayTrigger::NotifyFinished() {
    EventDelegate::Execute(onFinished);
    SendLegacyMessage(eventReceiver, callWhenFinished);
    eventReceiver = nullptr;
}

} // namespace UlmarEngine::Brix
