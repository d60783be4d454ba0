#include "Toolkit/Buttons/UIImageButton.h"
#include "Toolkit/Controls/ControlCollider.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Images/UISprite.h"

namespace UlmarEngine::Brix {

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

bool UIImageButton::isEnabled() const { return UICamera::HasCollider(gameObject()); }

void UIImageButton::SetIsEnabled(bool value) {
    if (value != isEnabled() && ControlCollider::SetEnabled(*this, value)) UpdateImage();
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

} // namespace UlmarEngine::Brix
