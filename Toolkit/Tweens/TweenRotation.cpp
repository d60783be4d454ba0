/*
 * Turns a transform by blending two sets of Euler angles, which become a quaternion on each step.
 * Begin starts from the current local rotation.
 */
#include "Toolkit/Tweens/TweenRotation.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

void TweenRotation::Describe(Description<TweenRotation>& type) {
    type.Class<UITweener>("TweenRotation");
    type.Field("from", &TweenRotation::from);
    type.Field("to", &TweenRotation::to);
    type.Field("quaternionLerp", &TweenRotation::quaternionLerp);
    type.Property("value", &TweenRotation::value, &TweenRotation::SetValue);
    type.Property("rotation", &TweenRotation::value, &TweenRotation::SetValue);
    type.Method("SetCurrentValueToStart", &TweenRotation::SetCurrentValueToStart);
    type.Method("SetCurrentValueToEnd", &TweenRotation::SetCurrentValueToEnd);
}

Ref<TweenRotation> TweenRotation::Begin(const Ref<GameObject>& go, float duration, const Quaternion& rot) {
    const Ref<TweenRotation> tween = UITweener::Begin<TweenRotation>(go, duration);
    if (!tween) return nullptr;
    tween->SetStartToCurrentValue();
    tween->to = rot.eulerAngles();
    // Comes last, since a duration of 0 shows the end at once and needs the new target for that.
    tween->FinishIfInstant();
    return tween;
}

const Ref<Transform>& TweenRotation::cachedTransform() {
    if (!mTrans) mTrans = transform();
    return mTrans;
}

Quaternion TweenRotation::value() { return cachedTransform()->localRotation(); }
void TweenRotation::SetValue(Quaternion rotation) { cachedTransform()->SetLocalRotation(rotation); }

void TweenRotation::OnUpdate(float factor, bool) {
    // With z going from 350 to 10, Slerp turns by 20 degrees and passes 0 halfway. Blending the
    // angles turns back by 340 degrees and passes 180 halfway.
    if (quaternionLerp)
        SetValue(Quaternion::Slerp(Quaternion::Euler(from), Quaternion::Euler(to), factor));
    else
        SetValue(Quaternion::Euler(Vector3::Lerp(from, to, factor)));
}

} // namespace UlmarEngine::Brix
