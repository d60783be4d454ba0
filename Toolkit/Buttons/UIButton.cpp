#include "Toolkit/Buttons/UIButton.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "Toolkit/Controls/ControlCollider.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Images/UI2DSprite.h"
#include "Toolkit/Images/UISprite.h"

namespace UlmarEngine::Brix {

void UIButton::Describe(Description<UIButton>& type) {
    type.Class<UIButtonColor>("UIButton");
    type.Field("dragHighlight", &UIButton::dragHighlight);
    type.Field("hoverSprite", &UIButton::hoverSprite);
    type.Field("pressedSprite", &UIButton::pressedSprite);
    type.Field("disabledSprite", &UIButton::disabledSprite);
    type.Field("hoverSprite2D", &UIButton::hoverSprite2D);
    type.Field("pressedSprite2D", &UIButton::pressedSprite2D);
    type.Field("disabledSprite2D", &UIButton::disabledSprite2D);
    type.Field("pixelSnap", &UIButton::pixelSnap);
    type.Field("onClick", &UIButton::onClick);
    type.Property("normalSprite", &UIButton::normalSprite, &UIButton::SetNormalSprite);
    type.Property("normalSprite2D", &UIButton::normalSprite2D, &UIButton::SetNormalSprite2D);
    type.Method("OnClick", &UIButton::OnClick);
    type.ResetStatics([] { current = nullptr; });
}

void UIButton::OnInit() {
    UIButtonColor::OnInit();
    mSprite = mWidget.As<UISprite>();
    mSprite2D = mWidget.As<UI2DSprite>();
    if (mSprite) mNormalSprite = mSprite->spriteName();
    if (mSprite2D) mNormalSprite2D = mSprite2D->sprite2D();
}

bool UIButton::isEnabled() const {
    if (!enabled()) return false;
    if (const Ref<Collider> solid = collider(); solid && solid->enabled()) return true;
    const Ref<Collider2D> flat = collider2D();
    return flat && flat->enabled();
}

void UIButton::SetIsEnabled(bool value) {
    if (value == isEnabled()) return;
    if (!ControlCollider::SetEnabled(*this, value)) {
        SetEnabled(value);
        return;
    }
    // The mouse finds the collider again by itself. Keys and pads have stayed there.
    const bool isHighlighted = CurrentPointer::IsController() && UICamera::IsHighlighted(gameObject());
    const State state = !value ? State::Disabled : isHighlighted ? State::Hover : State::Normal;
    for (const Ref<UIButton>& button : GetComponents<UIButton>()) button->SetState(state, false);
}

// --- Sprites

void UIButton::SetState(State state, bool immediate) {
    UIButtonColor::SetState(state, immediate);
    const auto show = [this](const String& name, const Ref<Sprite>& sprite) {
        if (mSprite)
            SetSprite(name);
        else
            SetSprite(sprite);
    };
    switch (state) {
    case State::Normal: show(mNormalSprite, mNormalSprite2D); break;
    case State::Hover:
        show(String::IsNullOrEmpty(hoverSprite) ? mNormalSprite : hoverSprite,
             hoverSprite2D ? hoverSprite2D : mNormalSprite2D);
        break;
    case State::Pressed: show(pressedSprite, pressedSprite2D); break;
    case State::Disabled: show(disabledSprite, disabledSprite2D); break;
    }
}

void UIButton::SetSprite(const String& sp) {
    if (!mSprite || String::IsNullOrEmpty(sp) || mSprite->spriteName() == sp) return;
    mSprite->SetSpriteName(sp);
    if (pixelSnap) mSprite->MakePixelPerfect();
}

void UIButton::SetSprite(const Ref<Sprite>& sp) {
    if (!mSprite2D || !sp || mSprite2D->sprite2D() == sp) return;
    mSprite2D->SetSprite2D(sp);
    if (pixelSnap) mSprite2D->MakePixelPerfect();
}

String UIButton::normalSprite() {
    CacheDefaultColor();
    return mNormalSprite;
}

void UIButton::SetNormalSprite(const String& name) {
    CacheDefaultColor();
    const bool showsNormal = mSprite && !String::IsNullOrEmpty(mNormalSprite) && mSprite->spriteName() == mNormalSprite;
    mNormalSprite = name;
    if (showsNormal || mState == State::Normal) SetSprite(name);
}

Ref<Sprite> UIButton::normalSprite2D() {
    CacheDefaultColor();
    return mNormalSprite2D;
}

void UIButton::SetNormalSprite2D(const Ref<Sprite>& sprite) {
    CacheDefaultColor();
    const bool showsNormal = mSprite2D && mSprite2D->sprite2D() == mNormalSprite2D;
    mNormalSprite2D = sprite;
    if (showsNormal || mState == State::Normal) SetSprite(sprite);
}

// --- Events

void UIButton::OnEnable() {
    if (!isEnabled())
        SetState(State::Disabled, true);
    else if (mInitDone)
        OnHover(UICamera::IsHighlighted(gameObject()));
}

bool UIButton::FollowsDrag() const { return dragHighlight || CurrentPointer::HasPressed(gameObject()); }

void UIButton::OnDragOver() {
    if (FollowsDrag()) UIButtonColor::OnDragOver();
}

void UIButton::OnDragOut() {
    if (FollowsDrag()) UIButtonColor::OnDragOut();
}

void UIButton::OnClick() {
    if (current || !isEnabled()) return;
    const CurrentScope scope(current, this);
    EventDelegate::Execute(onClick);
}

} // namespace UlmarEngine::Brix
