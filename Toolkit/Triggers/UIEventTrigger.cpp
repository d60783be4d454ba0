/*
 * Turns the pointer messages of a game object into calls to lists of handlers. A message picks its
 * list in the header, then goes either through RunIfTouchable, which asks for a collider first, or
 * straight to Run, as the start, end and movement of the object's own drag do. All triggers share
 * the static `current`, which names the running trigger and also locks out the others.
 */
#include "Toolkit/Triggers/UIEventTrigger.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Events/UICamera.h"

namespace UlmarEngine::Brix {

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
    // A stale `current` would look like a trigger that is still running, and Run would refuse all
    // events.
    type.ResetStatics([] { current = nullptr; });
}

bool UIEventTrigger::isColliderEnabled() const { return UICamera::HasCollider(gameObject()); }

void UIEventTrigger::Run(EventDelegateList& handlers) {
    // Events that arrive while handlers run are lost, even those for this same trigger.
    if (current) return;
    const CurrentScope scope(current, this);
    EventDelegate::Execute(handlers);
}

// Checks the collider before Run, so an untouchable object never becomes `current`.
void UIEventTrigger::RunIfTouchable(EventDelegateList& handlers) {
    if (isColliderEnabled()) Run(handlers);
}

} // namespace UlmarEngine::Brix
