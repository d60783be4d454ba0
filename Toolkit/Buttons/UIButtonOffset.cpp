#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Tweens/TweenPosition.h"

namespace UlmarEngine::Brix {

void UIButtonOffset::Describe(Description<UIButtonOffset>& type) {
    type.Class<UIButtonFeedback>("UIButtonOffset");
    type.Method("OnDragOver", &UIButtonOffset::OnDragOver);
    type.Method("OnDragOut", &UIButtonOffset::OnDragOut);
}

Vector3 UIButtonOffset::GetPlace() const {
    if (const Ref<TweenPosition> last = mTween.As<TweenPosition>()) last->EndShiftIfMoved();
    return GetEnd<TweenPosition>(tweenTarget->localPosition());
}

void UIButtonOffset::CaptureRest() { mPos = mSentTo = GetPlace(); }

/// A layout, an anchor, a script or a finger may have moved the target since it left its rest position.
void UIButtonOffset::FollowTarget() {
    constexpr float kRounding = 1; // an anchored widget ends up to a unit beside the place that it was sent to
    const Vector3 place = GetPlace(), moved = place - mSentTo;
    if (moved.magnitude() <= kRounding) return;
    const Ref<UIRect> rect = tweenTarget->GetComponent<UIRect>();
    mPos = rect && rect->isAnchored() ? mPos + moved : place; // anchors carry the shift along
    mSentTo = place;
}

void UIButtonOffset::SnapToRest() {
    FollowTarget();
    StopTweenAt<TweenPosition>(mPos);
}

Ref<UITweener> UIButtonOffset::BeginTween(const Vector3* change) {
    FollowTarget();
    const Vector3 former = std::exchange(mSentTo, change ? mPos + *change : mPos);
    return mSentTo == former ? nullptr : TweenPosition::BeginShift(tweenTarget->gameObject(), duration, mSentTo);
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
