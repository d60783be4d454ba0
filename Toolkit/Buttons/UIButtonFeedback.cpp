#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Buttons/UIButtonRotation.h"
#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenRotation.h"
#include "Toolkit/Tweens/TweenScale.h"

namespace UlmarEngine::Brix {

void UIButtonFeedback::Describe(Description<UIButtonFeedback>& type) {
    type.Class<ScriptBehaviour>("UIButtonFeedback");
    type.Field("tweenTarget", &UIButtonFeedback::tweenTarget);
    type.Field("hover", &UIButtonFeedback::hover);
    type.Field("pressed", &UIButtonFeedback::pressed);
    type.Field("duration", &UIButtonFeedback::duration);
    type.Method("Start", &UIButtonFeedback::Start);
    type.Method("OnEnable", &UIButtonFeedback::OnEnable);
    type.Method("OnDisable", &UIButtonFeedback::OnDisable);
    type.Method("OnHover", &UIButtonFeedback::OnHover);
    type.Method("OnPress", &UIButtonFeedback::OnPress);
    type.Method("OnSelect", &UIButtonFeedback::OnSelect);
}

void UIButtonFeedback::Start() {
    if (std::exchange(mStarted, true)) return;
    if (!tweenTarget) tweenTarget = transform();
    CaptureRest();
}

void UIButtonFeedback::TweenTo(const Vector3* change) {
    Start();
    if (!tweenTarget) return;
    if (const Ref<UITweener> tween = BeginTween(change)) tween->method = UITweener::Method::EaseInOut;
}

void UIButtonFeedback::OnEnable() {
    if (mStarted) OnHover(UICamera::IsHighlighted(gameObject()));
}

void UIButtonFeedback::OnDisable() {
    if (mStarted && tweenTarget) SnapToRest();
}

void UIButtonFeedback::OnHover(bool isOver) {
    if (enabled()) TweenTo(isOver ? &hover : nullptr);
}

void UIButtonFeedback::OnPress(bool isPressed) {
    if (!isPressed)
        OnHover(CurrentPointer::StillHovers(gameObject()));
    else if (enabled())
        TweenTo(&pressed);
}

void UIButtonFeedback::OnSelect(bool isSelected) {
    if (CurrentPointer::SelectionCountsAsHover(isSelected)) OnHover(isSelected);
}

template <class Tween, class V> static void StopTweenAt(const Ref<Transform>& target, const V& value) {
    if (const Ref<Tween> tween = target->GetComponent<Tween>()) {
        tween->SetValue(value);
        tween->SetEnabled(false);
    }
}

// --- UIButtonOffset

void UIButtonOffset::Describe(Description<UIButtonOffset>& type) {
    type.Class<UIButtonFeedback>("UIButtonOffset");
    type.Method("OnDragOver", &UIButtonOffset::OnDragOver);
    type.Method("OnDragOut", &UIButtonOffset::OnDragOut);
}

void UIButtonOffset::CaptureRest() { mPos = tweenTarget->localPosition(); }
void UIButtonOffset::SnapToRest() { StopTweenAt<TweenPosition>(tweenTarget, mPos); }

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

// --- UIButtonRotation

void UIButtonRotation::Describe(Description<UIButtonRotation>& type) {
    type.Class<UIButtonFeedback>("UIButtonRotation");
}

void UIButtonRotation::CaptureRest() { mRot = tweenTarget->localRotation(); }
void UIButtonRotation::SnapToRest() { StopTweenAt<TweenRotation>(tweenTarget, mRot); }

Ref<UITweener> UIButtonRotation::BeginTween(const Vector3* change) {
    const Ref<TweenRotation> tween =
        TweenRotation::Begin(tweenTarget->gameObject(), duration, change ? mRot * Quaternion::Euler(*change) : mRot);
    if (tween) tween->quaternionLerp = true; // interpolated Euler angles would turn by 350 degrees, not by -10
    return tween;
}

// --- UIButtonScale

void UIButtonScale::Describe(Description<UIButtonScale>& type) { type.Class<UIButtonFeedback>("UIButtonScale"); }

void UIButtonScale::CaptureRest() { mScale = tweenTarget->localScale(); }
void UIButtonScale::SnapToRest() { StopTweenAt<TweenScale>(tweenTarget, mScale); }

Ref<UITweener> UIButtonScale::BeginTween(const Vector3* change) {
    return TweenScale::Begin(tweenTarget->gameObject(), duration, change ? Vector3::Scale(mScale, *change) : mScale);
}

} // namespace UlmarEngine::Brix
