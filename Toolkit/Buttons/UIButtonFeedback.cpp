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

void UIButtonFeedback::TweenTo(const Vector3& change) {
    Start();
    if (!tweenTarget || (!mTween && change == mNone)) return;
    mTween = BeginTween(change);
    if (mTween) mTween->method = UITweener::Method::EaseInOut;
}

void UIButtonFeedback::OnEnable() {
    if (mStarted) OnHover(UICamera::IsHighlighted(gameObject()));
}

void UIButtonFeedback::OnDisable() {
    if (!mTween) return;
    mTween->SetValue(mNone);
    mTween->SetEnabled(false);
}

void UIButtonFeedback::OnHover(bool isOver) {
    if (enabled()) TweenTo(isOver ? hover : mNone);
}

void UIButtonFeedback::OnPress(bool isPressed) {
    if (!isPressed)
        OnHover(CurrentPointer::StillHovers(gameObject()));
    else if (enabled())
        TweenTo(pressed);
}

void UIButtonFeedback::OnSelect(bool isSelected) {
    if (CurrentPointer::SelectionCountsAsHover(isSelected)) OnHover(isSelected);
}

} // namespace UlmarEngine::Brix
