#include "ScriptApi/EventSystems/UIBehaviour.h"

namespace UlmarEngine::EventSystems {

void UIBehaviour::Describe(Description<UIBehaviour>& type) {
    type.Class<ScriptBehaviour>("UlmarEngine.EventSystems.UIBehaviour");
    type.Method("Awake", &UIBehaviour::Awake);
    type.Method("OnEnable", &UIBehaviour::OnEnable);
    type.Method("Start", &UIBehaviour::Start);
    type.Method("OnDisable", &UIBehaviour::OnDisable);
    type.Method("OnDestroy", &UIBehaviour::OnDestroy);
    type.Method("OnRectTransformDimensionsChange", &UIBehaviour::OnRectTransformDimensionsChange);
    type.Method("OnBeforeTransformParentChanged", &UIBehaviour::OnBeforeTransformParentChanged);
    type.Method("OnTransformParentChanged", &UIBehaviour::OnTransformParentChanged);
    type.Method("OnDidApplyAnimationProperties", &UIBehaviour::OnDidApplyAnimationProperties);
    type.Method("OnCanvasGroupChanged", &UIBehaviour::OnCanvasGroupChanged);
    type.Method("OnCanvasHierarchyChanged", &UIBehaviour::OnCanvasHierarchyChanged);
}

bool UIBehaviour::IsActive() const {
    return !IsDestroyed() && enabled() && isActiveAndEnabled() && gameObject()->activeInHierarchy();
}

} // namespace UlmarEngine::EventSystems
