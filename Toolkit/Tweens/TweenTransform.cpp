/*
 * Blends a transform's position, scale and rotation towards another transform. Both ends are read
 * anew on each step, except for the stored pose that stands in for a missing start.
 */
#include "Toolkit/Tweens/TweenTransform.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

void TweenTransform::Describe(Description<TweenTransform>& type) {
    type.Class<UITweener>("TweenTransform");
    type.Field("from", &TweenTransform::from);
    type.Field("to", &TweenTransform::to);
    type.Field("parentWhenFinished", &TweenTransform::parentWhenFinished);
}

Ref<TweenTransform> TweenTransform::Begin(const Ref<GameObject>& go, float duration, const Ref<Transform>& to) {
    return Begin(go, duration, nullptr, to);
}

Ref<TweenTransform> TweenTransform::Begin(const Ref<GameObject>& go, float duration, const Ref<Transform>& from,
                                          const Ref<Transform>& to) {
    const Ref<TweenTransform> tween = UITweener::Begin<TweenTransform>(go, duration);
    if (!tween) return nullptr;
    tween->from = from;
    tween->to = to;
    // Both ends must be set by now, because a duration of 0 applies the final pose here.
    tween->FinishIfInstant();
    return tween;
}

void TweenTransform::OnUpdate(float factor, bool isFinished) {
    if (!to) return;
    // The pose is stored together with mTrans, so later runs find mTrans set and keep the first
    // pose.
    if (!mTrans) {
        mTrans = transform();
        mPos = mTrans->position();
        mRot = mTrans->rotation();
        mScale = mTrans->localScale();
    }
    // At factor 0.25, a coordinate going from 0 to 8 is at 0 * 0.75 + 8 * 0.25 = 2.
    const auto blend = [factor](const Vector3& a, const Vector3& b) { return a * (1 - factor) + b * factor; };
    mTrans->SetPosition(blend(from ? from->position() : mPos, to->position()));
    mTrans->SetLocalScale(blend(from ? from->localScale() : mScale, to->localScale()));
    mTrans->SetRotation(Quaternion::Slerp(from ? from->rotation() : mRot, to->rotation(), factor));
    if (parentWhenFinished && isFinished) mTrans->SetParent(to);
}

} // namespace UlmarEngine::Brix
