#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/Collider.h"
#include "Toolkit/Buttons/UIButtonActivate.h"
#include "Toolkit/Buttons/UIButtonMessage.h"
#include "Toolkit/Buttons/UIImageButton.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// --- UIImageButton

void UIImageButton::Describe(Description<UIImageButton>& type) {
    type.Class<ScriptBehaviour>("UIImageButton");
    type.Field("target", &UIImageButton::target);
    type.Field("normalSprite", &UIImageButton::normalSprite);
    type.Field("hoverSprite", &UIImageButton::hoverSprite);
    type.Field("pressedSprite", &UIImageButton::pressedSprite);
    type.Field("disabledSprite", &UIImageButton::disabledSprite);
    type.Field("pixelSnap", &UIImageButton::pixelSnap);
    type.Property("isEnabled", &UIImageButton::isEnabled, &UIImageButton::SetIsEnabled);
    type.Method("OnEnable", &UIImageButton::OnEnable);
    type.Method("OnValidate", &UIImageButton::OnValidate);
    type.Method("OnHover", &UIImageButton::OnHover);
    type.Method("OnPress", &UIImageButton::OnPress);
}

bool UIImageButton::isEnabled() const { return collider() && collider()->enabled(); }

void UIImageButton::SetIsEnabled(bool value) {
    if (!collider() || collider()->enabled() == value) return;
    collider()->SetEnabled(value);
    UpdateImage();
}

void UIImageButton::OnEnable() {
    if (!target) target = GetComponentInChildren<UISprite>();
    UpdateImage();
}

void UIImageButton::OnValidate() {
    if (!target) return;
    for (String* name : {&normalSprite, &hoverSprite, &pressedSprite, &disabledSprite})
        if (String::IsNullOrEmpty(*name)) *name = target->spriteName();
}

void UIImageButton::OnHover(bool isOver) {
    if (isEnabled()) SetSprite(isOver ? hoverSprite : normalSprite);
}

void UIImageButton::OnPress(bool pressed) {
    if (pressed)
        SetSprite(pressedSprite);
    else if (isEnabled())
        OnHover(CurrentPointer::StillHovers(gameObject()));
    else
        UpdateImage();
}

void UIImageButton::UpdateImage() {
    if (isEnabled())
        OnHover(UICamera::IsHighlighted(gameObject()));
    else
        SetSprite(disabledSprite);
}

void UIImageButton::SetSprite(const String& sprite) {
    if (!target || !target->atlas() || !target->atlas()->GetSprite(sprite)) return;
    target->SetSpriteName(sprite);
    if (pixelSnap) target->MakePixelPerfect();
}

// --- UIButtonActivate

void UIButtonActivate::Describe(Description<UIButtonActivate>& type) {
    type.Class<ScriptBehaviour>("UIButtonActivate");
    type.Field("target", &UIButtonActivate::target);
    type.Field("state", &UIButtonActivate::state);
    type.Method("OnClick", &UIButtonActivate::OnClick);
}

void UIButtonActivate::OnClick() { BrixTools::SetActive(target, state); }

// --- UIButtonMessage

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
