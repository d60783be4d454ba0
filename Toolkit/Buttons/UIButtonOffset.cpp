#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Tweens/TweenShift.h"

namespace UlmarEngine::Brix {

void UIButtonOffset::Describe(Description<UIButtonOffset>& type) {
    type.Class<UIButtonFeedback>("UIButtonOffset");
    type.Method("OnDragOver", &UIButtonOffset::OnDragOver);
    type.Method("OnDragOut", &UIButtonOffset::OnDragOut);
}

void UIButtonOffset::SnapToRest() { StopTweenAt<TweenShift>(Vector3::zero()); }

Ref<UITweener> UIButtonOffset::BeginTween(const Vector3* change) {
    const Vector3 shift = change ? *change : Vector3::zero();
    return TweenShift::Begin(tweenTarget->gameObject(), duration, shift, UITweener::kButtonGroup);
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
