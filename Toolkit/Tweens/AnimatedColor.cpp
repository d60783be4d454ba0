/*
 * Copies the animated color to the widget of the same object, which is looked up on each enable;
 * without a widget nothing happens.
 */
#include "Toolkit/Tweens/AnimatedColor.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

void AnimatedColor::Describe(Description<AnimatedColor>& type) {
    type.Class<ScriptBehaviour>("AnimatedColor");
    type.Field("color", &AnimatedColor::color);
    type.Method("OnEnable", &AnimatedColor::OnEnable);
    type.Method("LateUpdate", &AnimatedColor::LateUpdate);
}

void AnimatedColor::OnEnable() {
    mWidget = GetComponent<UIWidget>();
    // Shows the color at once instead of at the next LateUpdate.
    LateUpdate();
}

void AnimatedColor::LateUpdate() {
    if (mWidget) mWidget->SetColor(color);
}

} // namespace UlmarEngine::Brix
