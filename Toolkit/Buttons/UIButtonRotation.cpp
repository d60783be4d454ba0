#include "Toolkit/Buttons/UIButtonRotation.h"
#include "Toolkit/Tweens/TweenRotation.h"

namespace UlmarEngine::Brix {

void UIButtonRotation::Describe(Description<UIButtonRotation>& type) {
    type.Class<UIButtonFeedback>("UIButtonRotation");
}

void UIButtonRotation::CaptureRest() {
    mRot = Quaternion::Euler(GetEnd<TweenRotation>(tweenTarget->localRotation().eulerAngles()));
}
void UIButtonRotation::SnapToRest() { StopTweenAt<TweenRotation>(mRot); }

Ref<UITweener> UIButtonRotation::BeginTween(const Vector3* change) {
    const Ref<TweenRotation> tween =
        TweenRotation::Begin(tweenTarget->gameObject(), duration, change ? mRot * Quaternion::Euler(*change) : mRot,
                             UITweener::kButtonGroup);
    if (tween) tween->quaternionLerp = true; // interpolated Euler angles would turn by 350 degrees, not by -10
    return tween;
}

} // namespace UlmarEngine::Brix
