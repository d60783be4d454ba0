#include "Toolkit/Dragging/RegisterDragging.h"
#include "Toolkit/Dragging/UIDragCamera.h"
#include "Toolkit/Dragging/UIDragDropContainer.h"
#include "Toolkit/Dragging/UIDragDropItem.h"
#include "Toolkit/Dragging/UIDragDropRoot.h"
#include "Toolkit/Dragging/UIDragObject.h"
#include "Toolkit/Dragging/UIDragResize.h"
#include "Toolkit/Dragging/UIDraggableCamera.h"

void UlmarEngine::Brix::RegisterToolkitDragging() {
    RegisterTypes<UIDragCamera, UIDragDropContainer, UIDragDropItem, UIDragDropRoot, UIDragObject, UIDragResize,
                  UIDraggableCamera>();
}
