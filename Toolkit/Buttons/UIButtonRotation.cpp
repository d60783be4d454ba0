#include "Toolkit/Buttons/UIButtonRotation.h"
#include "Toolkit/Buttons/ButtonTweens.h"

namespace UlmarEngine::Brix {

void UIButtonRotation::Describe(Description<UIButtonRotation>& type) {
    type.Class<UIButtonFeedback>("UIButtonRotation");
}

Ref<ValueTween<Vector3>> UIButtonRotation::BeginTween(const Vector3& change) {
    return TweenTurn::Begin(tweenTarget->gameObject(), duration, change);
}

} // namespace UlmarEngine::Brix
