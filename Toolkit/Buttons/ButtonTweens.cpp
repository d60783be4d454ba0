#include "Toolkit/Buttons/ButtonTweens.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// --- TweenShift

void TweenShift::Describe(Description<TweenShift>& type) {
    type.Class<UITweener>("TweenShift");
    type.Method("Awake", &TweenShift::Awake);
}

Ref<TweenShift> TweenShift::Begin(const Ref<GameObject>& go, float duration, const Vector3& shift) {
    return BeginTowards<TweenShift>(go, duration, shift, kButtonGroup);
}

void TweenShift::Awake() { mRect = GetComponent<UIRect>(); }
bool TweenShift::IsAnchored() const { return mRect && mRect->isAnchored(); }

bool TweenShift::IsInPlace() const {
    const Vector3 place = GetPose();
    // A button that changes its sprite may have been rounded to whole pixels.
    return IsAnchored() || place == mPlaced || place == BrixTools::Round(mPlaced);
}

void TweenShift::SetValue(Vector3 shift) {
    if (!IsAnchored()) return ButtonTween::SetValue(shift);
    shift = ToWholeUnits(shift);
    BrixMath::MoveRect(mRect, shift.x - mChange.x, shift.y - mChange.y);
    mChange = shift;
}

// --- TweenTurn

void TweenTurn::Describe(Description<TweenTurn>& type) { type.Class<UITweener>("TweenTurn"); }

Ref<TweenTurn> TweenTurn::Begin(const Ref<GameObject>& go, float duration, const Vector3& angles) {
    return BeginTowards<TweenTurn>(go, duration, angles, kButtonGroup);
}

Quaternion TweenTurn::Apply(const Quaternion& rest, const Vector3& angles) const {
    return rest * Quaternion::Euler(angles);
}

// --- TweenGrowth

void TweenGrowth::Describe(Description<TweenGrowth>& type) { type.Class<UITweener>("TweenGrowth"); }

Ref<TweenGrowth> TweenGrowth::Begin(const Ref<GameObject>& go, float duration, const Vector3& factors) {
    return BeginTowards<TweenGrowth>(go, duration, factors, kButtonGroup);
}

Vector3 TweenGrowth::GetRestScale(const Ref<Transform>& trans) {
    if (trans->localScale() == Vector3::one()) return Vector3::one(); // the usual case, which has to be fast
    const Ref<TweenGrowth> growth = trans->GetComponent<TweenGrowth>();
    return growth && growth->IsInPlace() ? growth->mRest : TweenScale::GetGrownScale(trans);
}

} // namespace UlmarEngine::Brix
