#include "Toolkit/Dragging/UIDragCamera.h"
#include "Toolkit/Dragging/UIDraggableCamera.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIDragCamera::Describe(Description<UIDragCamera>& type) {
    type.Class<ScriptBehaviour>("UIDragCamera");
    type.Field("draggableCamera", &UIDragCamera::draggableCamera);
    type.Method("Awake", &UIDragCamera::Awake);
    type.Method("OnPress", &UIDragCamera::OnPress);
    type.Method("OnDrag", &UIDragCamera::OnDrag);
    type.Method("OnScroll", &UIDragCamera::OnScroll);
}

void UIDragCamera::Awake() {
    if (!draggableCamera) draggableCamera = BrixTools::FindInParents<UIDraggableCamera>(gameObject());
}

void UIDragCamera::OnPress(bool isPressed) {
    if (IsConnected()) draggableCamera->Press(isPressed);
}

void UIDragCamera::OnDrag(Vector2 delta) {
    if (IsConnected()) draggableCamera->Drag(delta);
}

void UIDragCamera::OnScroll(float delta) {
    if (IsConnected()) draggableCamera->Scroll(delta);
}

} // namespace UlmarEngine::Brix
