/*
 * Copies the animated alpha to the widget and the panel of the same object, either of which may be
 * missing; both are looked up on each enable.
 */
#include "Toolkit/Tweens/AnimatedAlpha.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Panels/UIPanel.h"

namespace UlmarEngine::Brix {

void AnimatedAlpha::Describe(Description<AnimatedAlpha>& type) {
    type.Class<ScriptBehaviour>("AnimatedAlpha");
    type.Field("alpha", &AnimatedAlpha::alpha);
    type.Method("OnEnable", &AnimatedAlpha::OnEnable);
    type.Method("LateUpdate", &AnimatedAlpha::LateUpdate);
}

void AnimatedAlpha::OnEnable() {
    mWidget = GetComponent<UIWidget>();
    mPanel = GetComponent<UIPanel>();
    // Applied here too, so that enabling does not wait for the next LateUpdate.
    LateUpdate();
}

void AnimatedAlpha::LateUpdate() {
    if (mWidget) mWidget->SetAlpha(alpha);
    if (mPanel) mPanel->SetAlpha(alpha);
}

} // namespace UlmarEngine::Brix
