/*
 * Moves a transform in world or local space, as worldSpace says. An anchored rectangle is moved by
 * an offset instead of being placed.
 */
#include "Toolkit/Tweens/TweenPosition.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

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
    // Must be set before the run starts, because value and SetValue choose their space by it.
    tween->worldSpace = worldSpace;
    tween->RunTowards(pos);
    return tween;
}

void TweenPosition::Awake() { mRect = GetComponent<UIRect>(); }

const Ref<Transform>& TweenPosition::cachedTransform() {
    if (!mTrans) mTrans = transform();
    return mTrans;
}

Vector3 TweenPosition::value() {
    return worldSpace ? cachedTransform()->position() : cachedTransform()->localPosition();
}

void TweenPosition::SetValue(Vector3 position) {
    // World space is tested first, so such a run places the transform directly even if the
    // rectangle is anchored.
    if (worldSpace) {
        cachedTransform()->SetPosition(position);
    } else if (mRect && mRect->isAnchored()) {
        // MoveRect takes the way still to go: from x = 10 to x = 25 that is 15. Only x and y are
        // passed on, so z stays out of it.
        const Vector3 step = position - cachedTransform()->localPosition();
        BrixMath::MoveRect(mRect, step.x, step.y);
    } else {
        cachedTransform()->SetLocalPosition(position);
    }
}

} // namespace UlmarEngine::Brix
