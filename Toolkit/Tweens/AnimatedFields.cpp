/*
 * Passes plain fields that an animation can change on to the widget or panel of the same object.
 * The three components work alike: OnEnable looks up the receivers and applies the fields once,
 * then LateUpdate applies them again each time it runs. The fields are the source of truth, so a
 * value set directly on the widget is overwritten by the next LateUpdate.
 */
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Tweens/AnimatedAlpha.h"
#include "Toolkit/Tweens/AnimatedColor.h"
#include "Toolkit/Tweens/AnimatedWidget.h"

namespace UlmarEngine::Brix {

// --- AnimatedAlpha

void AnimatedAlpha::Describe(Description<AnimatedAlpha>& type) {
    type.Class<ScriptBehaviour>("AnimatedAlpha");
    type.Field("alpha", &AnimatedAlpha::alpha);
    type.Method("OnEnable", &AnimatedAlpha::OnEnable);
    type.Method("LateUpdate", &AnimatedAlpha::LateUpdate);
}

void AnimatedAlpha::OnEnable() {
    mWidget = GetComponent<UIWidget>();
    mPanel = GetComponent<UIPanel>();
    LateUpdate();
}

void AnimatedAlpha::LateUpdate() {
    // The two checks are independent: an object that has both a widget and a panel gets the alpha
    // on both.
    if (mWidget) mWidget->SetAlpha(alpha);
    if (mPanel) mPanel->SetAlpha(alpha);
}

// --- AnimatedColor

void AnimatedColor::Describe(Description<AnimatedColor>& type) {
    type.Class<ScriptBehaviour>("AnimatedColor");
    type.Field("color", &AnimatedColor::color);
    type.Method("OnEnable", &AnimatedColor::OnEnable);
    type.Method("LateUpdate", &AnimatedColor::LateUpdate);
}

void AnimatedColor::OnEnable() {
    mWidget = GetComponent<UIWidget>();
    LateUpdate();
}

void AnimatedColor::LateUpdate() {
    if (mWidget) mWidget->SetColor(color);
}

// --- AnimatedWidget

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
    // Animated sizes are fractional but the widget takes whole units, so a width of 99.6 is set as
    // 100.
    mWidget->SetWidth(Mathf::RoundToInt(width));
    mWidget->SetHeight(Mathf::RoundToInt(height));
}

} // namespace UlmarEngine::Brix
