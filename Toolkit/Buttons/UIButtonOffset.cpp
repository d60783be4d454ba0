#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Buttons/ButtonTweens.h"

namespace UlmarEngine::Brix {

void UIButtonOffset::Describe(Description<UIButtonOffset>& type) {
    type.Class<UIButtonFeedback>("UIButtonOffset");
    type.Method("OnDragOver", &UIButtonOffset::OnDragOver);
    type.Method("OnDragOut", &UIButtonOffset::OnDragOut);
}

Ref<ValueTween<Vector3>> UIButtonOffset::BeginTween(const Vector3& change) {
    return TweenShift::Begin(tweenTarget->gameObject(), duration, change);
}

void UIButtonOffset::OnPress(bool isPressed) {
    mPressed = isPressed;
    UIButtonFeedback::OnPress(isPressed);
}

void UIButtonOffset::OnDragOver() {
    if (mPressed) TweenTo(hover);
}

void UIButtonOffset::OnDragOut() {
    if (mPressed) TweenTo(mNone);
}

} // namespace UlmarEngine::Brix
