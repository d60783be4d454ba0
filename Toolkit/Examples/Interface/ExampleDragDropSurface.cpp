#include "Toolkit/Examples/Interface/ExampleDragDropSurface.h"

namespace UlmarEngine::Brix {

void ExampleDragDropSurface::Describe(Description<ExampleDragDropSurface>& type) {
    type.Class<ScriptBehaviour>("ExampleDragDropSurface");
    type.Field("rotatePlacedObject", &ExampleDragDropSurface::rotatePlacedObject);
}

} // namespace UlmarEngine::Brix
