#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Tweens/TweenPosition.h"

namespace UlmarEngine::Brix {

void UIButtonOffset::Describe(Description<UIButtonOffset>& type) {
    type.Class<UIButtonFeedback>("UIButtonOffset");
    type.Method("OnDragOver", &UIButtonOffset::OnDragOver);
    type.Method("OnDragOut", &UIButtonOffset::OnDragOut);
}

void UIButtonOffset::CaptureRest() { mPos = tweenTarget->localPosition(); }
void UIButtonOffset::SnapToRest() {
    if (!IsAtRest()) StopTweenAt<TweenPosition>(mPos);
    mIsShifted = false;
}

bool UIButtonOffset::IsAtRest() const {
    if (mIsShifted) return false;
    for (const Ref<TweenPosition>& tween : tweenTarget->gameObject()->GetComponents<TweenPosition>())
        if (tween->enabled()) return false;
    return true;
}

Ref<UITweener> UIButtonOffset::BeginTween(const Vector3* change) {
    const bool shifts = change && *change != Vector3::zero();
    if (IsAtRest()) {
        if (!shifts) return nullptr;
        CaptureRest();
    }
    mIsShifted = shifts;
    return TweenPosition::Begin(tweenTarget->gameObject(), duration, shifts ? mPos + *change : mPos);
}

void UIButtonOffset::OnPress(bool isPressed) {
    mPressed = isPressed;
    UIButtonFeedback::OnPress(isPressed);
}

void UIButtonOffset::OnDragOver() {
    if (mPressed) TweenTo(&hover);
}

void UIButtonOffset::OnDragOut() {
    if (mPressed) TweenTo(nullptr);
}

} // namespace UlmarEngine::Brix
