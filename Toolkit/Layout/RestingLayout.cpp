#include "Toolkit/Layout/RestingLayout.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Tweens/TweenRotation.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Utilities/BrixTools.h"
#include <algorithm>

namespace UlmarEngine::Brix {

/// The usual case, which has to be fast: anchors ask for each of their targets in every frame.
static bool IsAsLargeAsItsRoot(const Ref<Transform>& space) {
    const Matrix4x4 own = space->localToWorldMatrix();
    return std::ranges::any_of(UIRoot::list, [&](const Ref<UIRoot>& root) {
        const Matrix4x4 whole = root->transform()->localToWorldMatrix();
        return own.m00 == whole.m00 && own.m10 == whole.m10 && own.m01 == whole.m01 && own.m11 == whole.m11;
    });
}

/// A HUD that merely has another scale is spared the walk through all that is above it.
static bool IsEverAnimated(const Ref<Transform>& space) {
    return space->GetComponentInParent<TweenScale>() || space->GetComponentInParent<TweenRotation>() ||
           space->GetComponentInParent<Animation>() || space->GetComponentInParent<Animator>();
}

/// A clip that loops, such as a glow, is how things rest once it has begun anew.
static bool PlaysClip(const Ref<Animation>& player, const Ref<Animator>& animator) {
    if (animator && animator->enabled() && animator->GetCurrentAnimatorStateInfo(0).normalizedTime() < 1) return true;
    if (!player || !player->isPlaying()) return false;
    for (const Ref<AnimationState>& state : *player)
        if (state->time() < state->length() && player->IsPlaying(state->name())) return true;
    return false;
}

/// At rest, a window may have any scale, as a HUD does, unless it is so small that it must be closed. One that plays
/// rests where its tween comes closest to 1: a pop passes 1.1, and a HUD may pulse from 1.5 to 1.6.
static Vector3 GetRestingScale(const Ref<Transform>& window, const Ref<Animation>& player,
                               const Ref<Animator>& animator) {
    constexpr float kLargestClosed = 0.5f;
    const Ref<TweenScale> tween = window->GetComponent<TweenScale>();
    const Vector3 scale = window->localScale();
    if (!tween && !player && !animator) return scale;
    const bool isPlaying = (tween && tween->enabled()) || PlaysClip(player, animator);
    const bool isClosed = scale.x <= kLargestClosed || scale.y <= kLargestClosed;
    if (!isPlaying && !isClosed) return scale;
    if (!tween) return Vector3::one();
    return Vector3::Max(Vector3::Min(Vector3::one(), Vector3::Max(tween->from, tween->to)),
                        Vector3::Min(tween->from, tween->to));
}

void MeasureAtRest(std::span<Vector3> points, const Ref<Transform>& space, const Ref<Transform>& holder) {
    if (!space || IsAsLargeAsItsRoot(space) || !IsEverAnimated(space)) return;
    Matrix4x4 restingSpace = Matrix4x4::identity(); // relative to `above`
    bool isAnimated = false;
    Ref<Transform> above = space;
    for (; above && !above->GetComponent<UIRoot>() && !BrixTools::IsChild(above, holder); above = above->parent()) {
        const Ref<Animation> player = above->GetComponentInParent<Animation>();
        const Ref<Animator> animator = above->GetComponentInParent<Animator>();
        const bool isTurned = player || animator || above->GetComponent<TweenRotation>();
        const Vector3 scale = GetRestingScale(above, player, animator);
        restingSpace =
            Matrix4x4::TRS(above->localPosition(), isTurned ? Quaternion::identity() : above->localRotation(), scale) *
            restingSpace;
        isAnimated |= isTurned || scale != above->localScale();
    }
    if (!above || !isAnimated) return;
    const Matrix4x4 toRest = restingSpace.inverse();
    for (Vector3& point : points)
        point = toRest.MultiplyPoint3x4(above->InverseTransformPoint(space->TransformPoint(point)));
}

} // namespace UlmarEngine::Brix
