#pragma once
#include "Toolkit/Dragging/UIDragDropItem.h"

namespace UlmarEngine::Brix {

/// An item that turns into a prefab where it is dropped on an ExampleDragDropSurface.
class ExampleDragDropItem : public UIDragDropItem {
public:
    static void Describe(Description<ExampleDragDropItem>& type);

    Ref<GameObject> prefab;

protected:
    void OnDragDropRelease(const Ref<GameObject>& surface) override;
};

} // namespace UlmarEngine::Brix
