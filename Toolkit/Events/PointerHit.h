#pragma once
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Physics/RaycastHit.h"

namespace UlmarEngine::Brix {

/// What lies under a pointer. Where nothing does, `go` is null; `hit` and `point` are then those of the last event.
struct PointerHit {
    Ref<Camera> camera; ///< the last one that was tried
    RaycastHit hit;     ///< from 3D colliders only
    Vector3 point;
    Ref<GameObject> go;
};

/// Casts a screen position through the event cameras, in the order of their list, until something is hit. It leaves
/// UICamera's current event alone.
PointerHit FindPointerHit(const Vector3& screenPosition);

} // namespace UlmarEngine::Brix
