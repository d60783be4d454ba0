#include "Toolkit/Layout/RestingLayout.h"
#include "ScriptApi/Media/ClipMotion.h"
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

/// A window that a tween or a clip scales mostly rests at 1, even if it swings a little past that. Others pop open to
/// the larger end, or pulse from the smaller one.
static float FindRest(float from, float to) {
    constexpr float kLargestPulse = 1.2f;
    const auto [small, large] = std::minmax(from, to);
    if (small == 1 || (small < 1 && large >= 1 && large <= kLargestPulse)) return 1;
    return large > small * kLargestPulse ? large : small;
}

static Vector3 GetRestingScale(const Ref<Transform>& window, ClipMotion motion) {
    constexpr float kLargestClosed = 0.1f;
    const Vector3 scale = window->localScale();
    const Ref<TweenScale> tween = window->GetComponent<TweenScale>();
    if (tween && (tween->enabled() || !motion.isScaled))
        motion = {.isScaled = true, .isPlaying = tween->enabled(), .from = tween->from, .to = tween->to};
    if (!motion.isScaled) return scale;

    Vector3 rest;
    for (int axis = 0; axis < 3; ++axis) rest[axis] = FindRest(motion.from[axis], motion.to[axis]);
    const bool isClosed = scale == motion.from || scale.x <= kLargestClosed || scale.y <= kLargestClosed;
    return motion.isPlaying || isClosed ? rest : scale;
}

void MeasureAtRest(std::span<Vector3> points, const Ref<Transform>& space, const Ref<Transform>& holder) {
    if (!space || IsAsLargeAsItsRoot(space) || !BrixTools::FindInParents<UIRoot>(space)) return;
    Matrix4x4 restingSpace = Matrix4x4::identity(); // relative to `above`
    bool isAnimated = false;
    Ref<Transform> above = space;
    for (; !above->GetComponent<UIRoot>() && !BrixTools::IsChild(above, holder); above = above->parent()) {
        const ClipMotion motion = ClipMotion::Find(above);
        const bool isTurned = motion.isTurned || above->GetComponent<TweenRotation>();
        const Vector3 scale = GetRestingScale(above, motion);
        restingSpace =
            Matrix4x4::TRS(above->localPosition(), isTurned ? Quaternion::identity() : above->localRotation(), scale) *
            restingSpace;
        isAnimated |= isTurned || scale != above->localScale();
    }
    if (!isAnimated) return;
    const Matrix4x4 toRest = restingSpace.inverse();
    for (Vector3& point : points)
        point = toRest.MultiplyPoint3x4(above->InverseTransformPoint(space->TransformPoint(point)));
}

} // namespace UlmarEngine::Brix
