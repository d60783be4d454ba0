#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Marks a collider in the world on which an ExampleDragDropItem can be put.
class ExampleDragDropSurface : public ScriptBehaviour {
public:
    static void Describe(Description<ExampleDragDropSurface>& type);

    bool rotatePlacedObject = false; ///< makes the object stand on the surface
};

} // namespace UlmarEngine::Brix
