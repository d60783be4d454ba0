#include "Toolkit/Buttons/UIButtonFeedback.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Events/CurrentPointer.h"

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
}

void UIButtonFeedback::TweenTo(const Vector3* change) {
    Start();
    if (!tweenTarget || (!mIsAway && !change)) return;
    if (!std::exchange(mIsAway, change != nullptr)) CaptureRest();
    const Ref<UITweener> tween = BeginTween(change);
    if (!tween) return;
    tween->method = UITweener::Method::EaseInOut;
    mTween = tween;
}

void UIButtonFeedback::OnEnable() {
    if (mStarted) OnHover(UICamera::IsHighlighted(gameObject()));
}

bool UIButtonFeedback::IsAtRest() const { return !tweenTarget || (!mIsAway && !(mTween && mTween->enabled())); }

void UIButtonFeedback::OnDisable() {
    if (!IsAtRest()) SnapToRest();
    mIsAway = false;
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

} // namespace UlmarEngine::Brix
