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
    const Vector3 scale = trans->localScale();
    const Ref<TweenScale> tween = trans->GetComponent<TweenScale>();
    if (!tween || !tween->enabled() || tween->updateTable || tween->style != Style::Once) return scale;
    return Vector3::Max(scale, tween->direction() == AnimationOrTween::Direction::Forward ? tween->to : tween->from);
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
