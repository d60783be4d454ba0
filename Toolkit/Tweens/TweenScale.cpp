/*
 * Scales a transform step by step and tells layouts how much room a scaling object needs.
 */
#include "Toolkit/Tweens/TweenScale.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Tweens/RepositionTable.h"

namespace UlmarEngine::Brix {

void TweenScale::Describe(Description<TweenScale>& type) {
    DescribeTween(type, "TweenScale", "scale");
    type.Field("updateTable", &TweenScale::updateTable);
}

Ref<TweenScale> TweenScale::Begin(const Ref<GameObject>& go, float duration, const Vector3& scale) {
    return BeginTowards<TweenScale>(go, duration, scale);
}

Vector3 TweenScale::GetGrownScale(const Ref<Transform>& trans) {
    const Ref<TweenScale> tween = trans->GetComponent<TweenScale>();
    // A disabled tween doesn't count, so after the run the actual scale applies. While it runs
    // from (1, 1, 1) to (1.2, 0.8, 1), the answer is (1.2, 1, 1), the larger value on each axis.
    const bool keepsRoom = tween && tween->enabled() && !tween->updateTable;
    return keepsRoom ? Vector3::Max(tween->from, tween->to) : trans->localScale();
}

const Ref<Transform>& TweenScale::cachedTransform() {
    if (!mTrans) mTrans = transform();
    return mTrans;
}

Vector3 TweenScale::value() { return cachedTransform()->localScale(); }
void TweenScale::SetValue(Vector3 scale) { cachedTransform()->SetLocalScale(scale); }

void TweenScale::OnUpdate(float factor, bool) {
    SetValue(Blend(factor));
    if (updateTable) updateTable = RepositionTable(*this, mTable);
}

} // namespace UlmarEngine::Brix
