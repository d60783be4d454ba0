/*
 * Sends chosen event messages on to a target object under their own names. Each handler in the
 * header calls Forward with its flag, its name and its argument, and Forward keeps a list of the
 * messages under way to break loops.
 */
#include "Toolkit/Triggers/UIForwardEvents.h"

namespace UlmarEngine::Brix {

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

// Without a target, events are dropped quietly. The list is compared by message name, so a nested
// event of another kind still gets through.
void UIForwardEvents::Forward(bool isChosen, const char* message, const Value& argument) {
    if (!isChosen || !target || mForwarding.Contains(message)) return; // a cycle of forwarders would never end
    // Recorded before the send, because a loop comes back while SendMessage is still running.
    mForwarding.Add(message);
    target->SendMessage(message, argument, SendMessageOptions::DontRequireReceiver);
    // Frees the name for the next event of this kind.
    mForwarding.Remove(message);
}

} // namespace UlmarEngine::Brix
