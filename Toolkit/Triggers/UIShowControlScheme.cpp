/*
 * Switches a target object on or off to match the control scheme in use. While the component is
 * enabled it listens to UICamera's scheme changes, and each change picks the flag of the current
 * scheme as the target's active state.
 */
#include "Toolkit/Triggers/UIShowControlScheme.h"
#include "Toolkit/Events/UICamera.h"

namespace UlmarEngine::Brix {

void UIShowControlScheme::Describe(Description<UIShowControlScheme>& type) {
    type.Class<ScriptBehaviour>("UIShowControlScheme");
    type.Field("target", &UIShowControlScheme::target);
    type.Field("mouse", &UIShowControlScheme::mouse);
    type.Field("touch", &UIShowControlScheme::touch);
    type.Field("controller", &UIShowControlScheme::controller);
    type.Method("OnEnable", &UIShowControlScheme::OnEnable);
    type.Method("OnDisable", &UIShowControlScheme::OnDisable);
}

void UIShowControlScheme::OnEnable() {
    UICamera::onSchemeChange += {this, &UIShowControlScheme::OnScheme};
    // Applies the present scheme at once, as it may have changed while this component was disabled
    // and not subscribed.
    OnScheme();
}

void UIShowControlScheme::OnDisable() { UICamera::onSchemeChange -= {this, &UIShowControlScheme::OnScheme}; }

void UIShowControlScheme::OnScheme() {
    if (!target) return;
    switch (UICamera::currentScheme()) {
    case UICamera::ControlScheme::Mouse: target->SetActive(mouse); break;
    case UICamera::ControlScheme::Touch: target->SetActive(touch); break;
    case UICamera::ControlScheme::Controller: target->SetActive(controller); break;
    }
}

} // namespace UlmarEngine::Brix
