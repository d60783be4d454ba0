#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Tweens/TweenPosition.h"

namespace UlmarEngine::Brix {

void UIButtonOffset::Describe(Description<UIButtonOffset>& type) {
    type.Class<UIButtonFeedback>("UIButtonOffset");
    type.Method("OnDragOver", &UIButtonOffset::OnDragOver);
    type.Method("OnDragOut", &UIButtonOffset::OnDragOut);
}

void UIButtonOffset::CaptureRest() { mPos = tweenTarget->localPosition(); }
void UIButtonOffset::SnapToRest() { StopTweenAt<TweenPosition>(mPos); }

Ref<UITweener> UIButtonOffset::BeginTween(const Vector3* change) {
    return TweenPosition::Begin(tweenTarget->gameObject(), duration, change ? mPos + *change : mPos);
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
