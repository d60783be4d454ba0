/*
 * Adds an offset to a transform's resting place and notices when something else moves it. Each
 * step first calls value, which compares the transform with the place last written.
 */
#include "Toolkit/Tweens/TweenShift.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

void TweenShift::Describe(Description<TweenShift>& type) {
    DescribeTween(type, "TweenShift", "shift");
    type.Method("Awake", &TweenShift::Awake);
}

Ref<TweenShift> TweenShift::Begin(const Ref<GameObject>& go, float duration, const Vector3& shift, int group) {
    return BeginTowards<TweenShift>(go, duration, shift, group);
}

void TweenShift::Awake() { mRect = GetComponent<UIRect>(); }
bool TweenShift::isAnchored() const { return mRect && mRect->isAnchored(); }

Vector3 TweenShift::value() {
    const Vector3 place = transform()->localPosition();
    // Another place than the last one written becomes the new home, and the shift starts again
    // from zero.
    if (!isAnchored() && place != mPlaced) {
        mHome = mPlaced = place;
        mShift = Vector3::zero();
    }
    return mShift;
}

void TweenShift::SetValue(Vector3 shift) {
    const Vector3 before = value();
    if (isAnchored()) {
        // The total is rounded, not each difference, so rounding errors don't add up over many
        // steps.
        mShift = ToWholeUnits(shift);
        BrixMath::MoveRect(mRect, mShift.x - before.x, mShift.y - before.y);
    } else {
        mShift = shift;
        transform()->SetLocalPosition(mHome + shift);
        mPlaced = transform()->localPosition();
    }
}

void TweenShift::OnUpdate(float factor, bool) {
    const Vector3 before = mShift;
    // The call to value clears mShift if the transform was moved, which ends the run here. A shift
    // that was still zero shows no difference, so the run continues from the new home.
    if (value() == before)
        SetValue(Blend(factor));
    else
        SetEnabled(false);
}

} // namespace UlmarEngine::Brix
