#include "Toolkit/Buttons/UIButtonMessage.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Events/CurrentPointer.h"

namespace UlmarEngine::Brix {

void UIButtonMessage::Describe(Description<UIButtonMessage>& type) {
    type.Class<ScriptBehaviour>("UIButtonMessage");
    type.Field("target", &UIButtonMessage::target);
    type.Field("functionName", &UIButtonMessage::functionName);
    type.Field("trigger", &UIButtonMessage::trigger);
    type.Field("includeChildren", &UIButtonMessage::includeChildren);
    type.Method("Start", &UIButtonMessage::Start);
    type.Method("OnEnable", &UIButtonMessage::OnEnable);
    type.Method("OnHover", &UIButtonMessage::OnHover);
    type.Method("OnPress", &UIButtonMessage::OnPress);
    type.Method("OnSelect", &UIButtonMessage::OnSelect);
    type.Method("OnClick", &UIButtonMessage::OnClick);
    type.Method("OnDoubleClick", &UIButtonMessage::OnDoubleClick);
}

void UIButtonMessage::OnEnable() {
    if (mStarted) OnHover(UICamera::IsHighlighted(gameObject()));
}

void UIButtonMessage::OnSelect(bool isSelected) {
    if (CurrentPointer::SelectionCountsAsHover(isSelected)) OnHover(isSelected);
}

void UIButtonMessage::SendOn(Trigger event) {
    if (event != trigger || !enabled() || String::IsNullOrEmpty(functionName)) return;
    const Ref<GameObject> self = gameObject();
    if (!target) target = self;
    if (!includeChildren) {
        target->SendMessage(functionName, self, SendMessageOptions::DontRequireReceiver);
        return;
    }
    for (const Ref<Transform>& receiver : target->GetComponentsInChildren<Transform>())
        if (receiver) receiver->gameObject()->SendMessage(functionName, self, SendMessageOptions::DontRequireReceiver);
}

} // namespace UlmarEngine::Brix
