/*
 * Enabling a component overwrites the shared static with its own transform, so the latest one
 * wins.
 */
#include "Toolkit/Dragging/UIDragDropRoot.h"

namespace UlmarEngine::Brix {

void UIDragDropRoot::Describe(Description<UIDragDropRoot>& type) {
    type.Class<ScriptBehaviour>("UIDragDropRoot");
    type.Method("OnEnable", &UIDragDropRoot::OnEnable);
    type.Method("OnDisable", &UIDragDropRoot::OnDisable);
    type.ResetStatics([] { root = nullptr; });
}

void UIDragDropRoot::OnEnable() { root = transform(); }

void UIDragDropRoot::OnDisable() {
    // If A and then B were enabled, disabling A leaves B's transform in place.
    if (root == transform()) root = nullptr;
}

} // namespace UlmarEngine::Brix
