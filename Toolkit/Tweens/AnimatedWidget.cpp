/*
 * Copies an animated width and height to the widget of the same object, rounded to whole units;
 * the widget is looked up on each enable.
 */
#include "Toolkit/Tweens/AnimatedWidget.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

void AnimatedWidget::Describe(Description<AnimatedWidget>& type) {
    type.Class<ScriptBehaviour>("AnimatedWidget");
    type.Field("width", &AnimatedWidget::width);
    type.Field("height", &AnimatedWidget::height);
    type.Method("OnEnable", &AnimatedWidget::OnEnable);
    type.Method("LateUpdate", &AnimatedWidget::LateUpdate);
}

void AnimatedWidget::OnEnable() {
    mWidget = GetComponent<UIWidget>();
    LateUpdate();
}

void AnimatedWidget::LateUpdate() {
    if (!mWidget) return;
    // The fields keep their fractions, and only the copies are rounded: 40.3 is set as 40.
    mWidget->SetWidth(Mathf::RoundToInt(width));
    mWidget->SetHeight(Mathf::RoundToInt(height));
}

} // namespace UlmarEngine::Brix
