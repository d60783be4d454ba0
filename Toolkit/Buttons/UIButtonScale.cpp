#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Tweens/TweenScale.h"

namespace UlmarEngine::Brix {

void UIButtonScale::Describe(Description<UIButtonScale>& type) { type.Class<UIButtonFeedback>("UIButtonScale"); }

Vector3 UIButtonScale::GetRestScale(const Ref<Transform>& trans) {
    const Ref<UIButtonScale> feedback = trans->GetComponent<UIButtonScale>();
    const bool isScaled = feedback && feedback->tweenTarget == trans && !feedback->IsAtRest();
    return isScaled ? feedback->mScale : trans->localScale();
}

void UIButtonScale::CaptureRest() { mScale = GetEnd<TweenScale>(tweenTarget->localScale()); }
void UIButtonScale::SnapToRest() { StopTweenAt<TweenScale>(mScale); }

Ref<UITweener> UIButtonScale::BeginTween(const Vector3* change) {
    return TweenScale::Begin(tweenTarget->gameObject(), duration, change ? Vector3::Scale(mScale, *change) : mScale,
                             UITweener::kButtonGroup);
}

} // namespace UlmarEngine::Brix
