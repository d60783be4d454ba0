#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Tweens/TweenPosition.h"

namespace UlmarEngine::Brix {

void UIButtonOffset::Describe(Description<UIButtonOffset>& type) {
    type.Class<UIButtonFeedback>("UIButtonOffset");
    type.Method("OnDragOver", &UIButtonOffset::OnDragOver);
    type.Method("OnDragOut", &UIButtonOffset::OnDragOut);
}

bool UIButtonOffset::IsTweening() const {
    for (const Ref<TweenPosition>& tween : tweenTarget->gameObject()->GetComponents<TweenPosition>())
        if (tween->enabled()) return true;
    return false;
}

/// Whether a layout, an anchor, a script or a finger has moved the target since the last transition.
bool UIButtonOffset::WasMoved() const {
    constexpr float kRounding = 1; // an anchored widget ends up to a unit beside the place that it was sent to
    return !IsTweening() && (tweenTarget->localPosition() - mSentTo).magnitude() > kRounding;
}

void UIButtonOffset::CaptureRest() { mPos = mSentTo = tweenTarget->localPosition(); }

void UIButtonOffset::SnapToRest() {
    if (WasMoved()) return;
    StopTweenAt<TweenPosition>(mPos);
    mSentTo = mPos;
}

Ref<UITweener> UIButtonOffset::BeginTween(const Vector3* change) {
    if (WasMoved()) CaptureRest();
    const Vector3 former = std::exchange(mSentTo, change ? mPos + *change : mPos);
    if (mSentTo == former && !IsTweening()) return nullptr;
    return TweenPosition::Begin(tweenTarget->gameObject(), duration, mSentTo);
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
