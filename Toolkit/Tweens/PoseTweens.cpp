/*
 * Tweens the position, the rotation or the whole pose of an object. Position and rotation each
 * read and write one property through value and SetValue, while TweenTransform blends towards
 * another transform, which may itself move during the play. The Begin functions fetch the tween,
 * set its ends and hand it back, or return null if there is none. Transforms are cached on first
 * use.
 */
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenRotation.h"
#include "Toolkit/Tweens/TweenTransform.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

// --- TweenPosition

void TweenPosition::Describe(Description<TweenPosition>& type) {
    DescribeTween(type, "TweenPosition", "position");
    type.Field("worldSpace", &TweenPosition::worldSpace);
    type.Method("Awake", &TweenPosition::Awake);
}

Ref<TweenPosition> TweenPosition::Begin(const Ref<GameObject>& go, float duration, const Vector3& pos) {
    return BeginTowards<TweenPosition>(go, duration, pos);
}

Ref<TweenPosition> TweenPosition::Begin(const Ref<GameObject>& go, float duration, const Vector3& pos,
                                        bool worldSpace) {
    const Ref<TweenPosition> tween = UITweener::Begin<TweenPosition>(go, duration);
    if (!tween) return nullptr;
    // Set before the run starts, because worldSpace decides which position value reads and
    // SetValue writes.
    tween->worldSpace = worldSpace;
    tween->RunTowards(pos);
    return tween;
}

void TweenPosition::Awake() { mRect = GetComponent<UIRect>(); }
const Ref<Transform>& TweenPosition::cachedTransform() { return mTrans ? mTrans : mTrans = transform(); }

Vector3 TweenPosition::value() {
    return worldSpace ? cachedTransform()->position() : cachedTransform()->localPosition();
}

void TweenPosition::SetValue(Vector3 position) {
    if (worldSpace) {
        // World space is tested first, so there even an anchored rect is moved through its
        // transform.
        cachedTransform()->SetPosition(position);
    } else if (mRect && mRect->isAnchored()) {
        // An anchored rect is moved by a step instead of being placed: from (10, 5) to (12, 9) the
        // step is (2, 4). Its z is left out.
        const Vector3 step = position - cachedTransform()->localPosition();
        BrixMath::MoveRect(mRect, step.x, step.y);
    } else {
        cachedTransform()->SetLocalPosition(position);
    }
}

// --- TweenRotation

void TweenRotation::Describe(Description<TweenRotation>& type) {
    // Described field by field, because the ends are Euler angles in degrees while the value is a
    // quaternion. The names value and rotation lead to the same property.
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
    tween->FinishIfInstant();
    return tween;
}

const Ref<Transform>& TweenRotation::cachedTransform() { return mTrans ? mTrans : mTrans = transform(); }
Quaternion TweenRotation::value() { return cachedTransform()->localRotation(); }
void TweenRotation::SetValue(Quaternion rotation) { cachedTransform()->SetLocalRotation(rotation); }

void TweenRotation::OnUpdate(float factor, bool) {
    // The two ways differ for large angles. From 0 to 360 degrees about z, the Euler blend is at
    // 180 halfway and makes a full turn, whereas Slerp sees two equal orientations and does not
    // visibly turn.
    if (quaternionLerp)
        SetValue(Quaternion::Slerp(Quaternion::Euler(from), Quaternion::Euler(to), factor));
    else
        SetValue(Quaternion::Euler(Vector3::Lerp(from, to, factor)));
}

// --- TweenTransform

void TweenTransform::Describe(Description<TweenTransform>& type) {
    type.Class<UITweener>("TweenTransform");
    type.Field("from", &TweenTransform::from);
    type.Field("to", &TweenTransform::to);
    type.Field("parentWhenFinished", &TweenTransform::parentWhenFinished);
}

Ref<TweenTransform> TweenTransform::Begin(const Ref<GameObject>& go, float duration, const Ref<Transform>& to) {
    // A null start means the pose that the object has at its first update.
    return Begin(go, duration, nullptr, to);
}

Ref<TweenTransform> TweenTransform::Begin(const Ref<GameObject>& go, float duration, const Ref<Transform>& from,
                                          const Ref<Transform>& to) {
    const Ref<TweenTransform> tween = UITweener::Begin<TweenTransform>(go, duration);
    if (!tween) return nullptr;
    tween->from = from;
    tween->to = to;
    tween->FinishIfInstant();
    return tween;
}

void TweenTransform::OnUpdate(float factor, bool isFinished) {
    if (!to) return;
    // The start pose is recorded once, on the first update that has a target; later updates would
    // find the object already moved.
    if (!mTrans) {
        mTrans = transform();
        mPos = mTrans->position();
        mRot = mTrans->rotation();
        mScale = mTrans->localScale();
    }
    // Not clamped, so a factor beyond 1 overshoots: from 0 to 10, a factor of 1.1 gives 11.
    const auto blend = [factor](const Vector3& a, const Vector3& b) { return a * (1 - factor) + b * factor; };
    mTrans->SetPosition(blend(from ? from->position() : mPos, to->position()));
    mTrans->SetLocalScale(blend(from ? from->localScale() : mScale, to->localScale()));
    mTrans->SetRotation(Quaternion::Slerp(from ? from->rotation() : mRot, to->rotation(), factor));
    // Comes last, once the final pose has been set.
    if (parentWhenFinished && isFinished) mTrans->SetParent(to);
}

} // namespace UlmarEngine::Brix
