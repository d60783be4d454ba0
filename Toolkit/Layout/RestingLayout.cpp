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

void MeasureAtRest(std::span<Vector3> points, const Ref<Transform>& space, const Ref<Transform>& holder) {
    if (!space || IsAsLargeAsItsRoot(space)) return;
    Matrix4x4 restingSpace = Matrix4x4::identity(); // relative to `above`
    bool isAnimated = false;
    Ref<Transform> above = space;
    for (; above && !above->GetComponent<UIRoot>() && !BrixTools::IsChild(above, holder); above = above->parent()) {
        const bool hasClip = above->GetComponentInParent<Animation>() || above->GetComponentInParent<Animator>();
        const bool isScaled = hasClip || above->GetComponent<TweenScale>();
        const bool isTurned = hasClip || above->GetComponent<TweenRotation>();
        restingSpace =
            Matrix4x4::TRS(above->localPosition(), isTurned ? Quaternion::identity() : above->localRotation(),
                           isScaled ? Vector3::one() : above->localScale()) *
            restingSpace;
        isAnimated |= isScaled || isTurned;
    }
    if (!above || !isAnimated) return;
    const Matrix4x4 toRest = restingSpace.inverse();
    for (Vector3& point : points)
        point = toRest.MultiplyPoint3x4(above->InverseTransformPoint(space->TransformPoint(point)));
}

} // namespace UlmarEngine::Brix
