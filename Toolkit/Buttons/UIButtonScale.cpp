#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Buttons/ButtonTweens.h"

namespace UlmarEngine::Brix {

void UIButtonScale::Describe(Description<UIButtonScale>& type) { type.Class<UIButtonFeedback>("UIButtonScale"); }

Ref<ValueTween<Vector3>> UIButtonScale::BeginTween(const Vector3& change) {
    return TweenGrowth::Begin(tweenTarget->gameObject(), duration, change);
}

} // namespace UlmarEngine::Brix
