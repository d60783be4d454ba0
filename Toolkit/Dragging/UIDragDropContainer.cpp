#include "Toolkit/Dragging/UIDragDropContainer.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

void UIDragDropContainer::Describe(Description<UIDragDropContainer>& type) {
    type.Class<ScriptBehaviour>("UIDragDropContainer");
    type.Field("reparentTarget", &UIDragDropContainer::reparentTarget);
    type.Method("Start", &UIDragDropContainer::Start);
}

void UIDragDropContainer::Start() {
    if (!reparentTarget) reparentTarget = transform();
}

} // namespace UlmarEngine::Brix
