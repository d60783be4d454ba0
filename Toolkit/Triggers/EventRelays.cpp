/*
 * Lets a game object react to UI events in three ways: by running lists of handlers, by sending
 * the same message on to another object, or by showing and hiding an object to suit the current
 * control scheme. The two relays enter through the On... methods that their Describe functions
 * register, and both hold state for the length of a call to stop re-entry: a static `current`
 * shared by all event triggers, and a list of messages in each forwarder. The scheme switch
 * instead subscribes to UICamera while it is enabled.
 */
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Triggers/UIEventTrigger.h"
#include "Toolkit/Triggers/UIForwardEvents.h"
#include "Toolkit/Triggers/UIShowControlScheme.h"

namespace UlmarEngine::Brix {

// --- UIEventTrigger

void UIEventTrigger::Describe(Description<UIEventTrigger>& type) {
    type.Class<ScriptBehaviour>("UIEventTrigger");
    type.Field("onHoverOver", &UIEventTrigger::onHoverOver);
    type.Field("onHoverOut", &UIEventTrigger::onHoverOut);
    type.Field("onPress", &UIEventTrigger::onPress);
    type.Field("onRelease", &UIEventTrigger::onRelease);
    type.Field("onSelect", &UIEventTrigger::onSelect);
    type.Field("onDeselect", &UIEventTrigger::onDeselect);
    type.Field("onClick", &UIEventTrigger::onClick);
    type.Field("onDoubleClick", &UIEventTrigger::onDoubleClick);
    type.Field("onDragStart", &UIEventTrigger::onDragStart);
    type.Field("onDragEnd", &UIEventTrigger::onDragEnd);
    type.Field("onDragOver", &UIEventTrigger::onDragOver);
    type.Field("onDragOut", &UIEventTrigger::onDragOut);
    type.Field("onDrag", &UIEventTrigger::onDrag);
    type.Method("OnHover", &UIEventTrigger::OnHover);
    type.Method("OnPress", &UIEventTrigger::OnPress);
    type.Method("OnSelect", &UIEventTrigger::OnSelect);
    type.Method("OnClick", &UIEventTrigger::OnClick);
    type.Method("OnDoubleClick", &UIEventTrigger::OnDoubleClick);
    type.Method("OnDragStart", &UIEventTrigger::OnDragStart);
    type.Method("OnDragEnd", &UIEventTrigger::OnDragEnd);
    type.Method("OnDragOver", &UIEventTrigger::OnDragOver);
    type.Method("OnDragOut", &UIEventTrigger::OnDragOut);
    type.Method("OnDrag", &UIEventTrigger::OnDrag);
    // Run returns at once while `current` is set, so a value left over here would silence every
    // trigger.
    type.ResetStatics([] { current = nullptr; });
}

bool UIEventTrigger::isColliderEnabled() const { return UICamera::HasCollider(gameObject()); }

void UIEventTrigger::Run(EventDelegateList& handlers) {
    // `current` is static, so the check spans all triggers: an event that a handler raises on
    // another trigger is dropped, not queued.
    if (current) return;
    // The scope needs a name: an unnamed temporary would end with this statement, before the
    // handlers run.
    const CurrentScope scope(current, this);
    EventDelegate::Execute(handlers);
}

// The collider is looked up at each event, so enabling or disabling it takes effect with the next
// one.
void UIEventTrigger::RunIfTouchable(EventDelegateList& handlers) {
    if (isColliderEnabled()) Run(handlers);
}

// --- UIForwardEvents

void UIForwardEvents::Describe(Description<UIForwardEvents>& type) {
    type.Class<ScriptBehaviour>("UIForwardEvents");
    type.Field("target", &UIForwardEvents::target);
    type.Field("onHover", &UIForwardEvents::onHover);
    type.Field("onPress", &UIForwardEvents::onPress);
    type.Field("onClick", &UIForwardEvents::onClick);
    type.Field("onDoubleClick", &UIForwardEvents::onDoubleClick);
    type.Field("onSelect", &UIForwardEvents::onSelect);
    type.Field("onDrag", &UIForwardEvents::onDrag);
    type.Field("onDrop", &UIForwardEvents::onDrop);
    type.Field("onSubmit", &UIForwardEvents::onSubmit);
    type.Field("onScroll", &UIForwardEvents::onScroll);
    type.Method("OnHover", &UIForwardEvents::OnHover);
    type.Method("OnPress", &UIForwardEvents::OnPress);
    type.Method("OnClick", &UIForwardEvents::OnClick);
    type.Method("OnDoubleClick", &UIForwardEvents::OnDoubleClick);
    type.Method("OnSelect", &UIForwardEvents::OnSelect);
    type.Method("OnDrag", &UIForwardEvents::OnDrag);
    type.Method("OnDrop", &UIForwardEvents::OnDrop);
    type.Method("OnSubmit", &UIForwardEvents::OnSubmit);
    type.Method("OnScroll", &UIForwardEvents::OnScroll);
}

// Blocks re-entry per message, not per forwarder. If A and B target each other, OnClick goes from
// A to B and back to A, which finds "OnClick" in its list and stops; an OnPress raised meanwhile
// still passes.
void UIForwardEvents::Forward(bool isChosen, const char* message, const Value& argument) {
    if (!isChosen || !target || mForwarding.Contains(message)) return; // a cycle of forwarders would never end
    // The entry has to be there before the send, as the target may send the same message back
    // during that call.
    mForwarding.Add(message);
    target->SendMessage(message, argument, SendMessageOptions::DontRequireReceiver);
    // Without the removal, this forwarder would pass each kind of message on just once.
    mForwarding.Remove(message);
}

// --- UIShowControlScheme

void UIShowControlScheme::Describe(Description<UIShowControlScheme>& type) {
    type.Class<ScriptBehaviour>("UIShowControlScheme");
    type.Field("target", &UIShowControlScheme::target);
    type.Field("mouse", &UIShowControlScheme::mouse);
    type.Field("touch", &UIShowControlScheme::touch);
    type.Field("controller", &UIShowControlScheme::controller);
    type.Method("OnEnable", &UIShowControlScheme::OnEnable);
    type.Method("OnDisable", &UIShowControlScheme::OnDisable);
}

// Applies the current scheme right after subscribing, as a change made while the component was
// disabled went unheard.
void UIShowControlScheme::OnEnable() {
    UICamera::onSchemeChange += {this, &UIShowControlScheme::OnScheme};
    OnScheme();
}

// Names the same object and method as OnEnable, so that each enabling is undone by one disabling
// and no calls arrive in between.
void UIShowControlScheme::OnDisable() { UICamera::onSchemeChange -= {this, &UIShowControlScheme::OnScheme}; }

// Sets the target from the one flag that belongs to the scheme. With `touch` true and `mouse`
// false, a change from touch to mouse hides it, and a change back shows it again.
void UIShowControlScheme::OnScheme() {
    if (!target) return;
    switch (UICamera::currentScheme()) {
    case UICamera::ControlScheme::Mouse: target->SetActive(mouse); break;
    case UICamera::ControlScheme::Touch: target->SetActive(touch); break;
    case UICamera::ControlScheme::Controller: target->SetActive(controller); break;
    }
}

} // namespace UlmarEngine::Brix
