#include "Toolkit/Tweens/TweenScale.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Tweens/RepositionTable.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void TweenScale::Describe(Description<TweenScale>& type) {
    DescribeTween(type, "TweenScale", "scale");
    type.Field("updateTable", &TweenScale::updateTable);
    type.Method("OnEnable", &TweenScale::OnEnable);
    type.ResetStatics([] { mEnabledCount = 0; });
}

Ref<TweenScale> TweenScale::Begin(const Ref<GameObject>& go, float duration, const Vector3& scale) {
    return BeginTowards<TweenScale>(go, duration, scale);
}

Vector3 TweenScale::MeasureAtFullSize(Vector3 point, const Ref<Transform>& space, const Ref<Transform>& holder) {
    if (mEnabledCount == 0) return point; // anchors ask for each of their points
    for (Ref<Transform> above = space; above && !BrixTools::IsChild(above, holder); above = above->parent()) {
        const Ref<TweenScale> tween = above->GetComponent<TweenScale>();
        if (!tween || !tween->enabled() || tween->style != Style::Once) continue;
        const Vector3 scale = above->localScale(), full = Vector3::Max(tween->from, tween->to);
        if (full.x == 0 || full.y == 0) continue;
        const Vector3 seen = above->InverseTransformPoint(space->TransformPoint(point));
        point = space->InverseTransformPoint(
            above->TransformPoint({seen.x * scale.x / full.x, seen.y * scale.y / full.y, seen.z}));
    }
    return point;
}

const Ref<Transform>& TweenScale::cachedTransform() {
    if (!mTrans) mTrans = transform();
    return mTrans;
}

Vector3 TweenScale::value() { return cachedTransform()->localScale(); }
void TweenScale::SetValue(Vector3 scale) { cachedTransform()->SetLocalScale(scale); }

void TweenScale::OnDisable() {
    --mEnabledCount;
    ValueTween::OnDisable();
}

void TweenScale::OnUpdate(float factor, bool) {
    SetValue(Blend(factor));
    if (updateTable) updateTable = RepositionTable(*this, mTable);
}

} // namespace UlmarEngine::Brix
