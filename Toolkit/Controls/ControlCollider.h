#pragma once
#include "ScriptApi/Physics/Collider.h"
#include "ScriptApi/Physics/Collider2D.h"

/// A control takes touches through the 3D collider of its game object or, without one, through the 2D collider.
/// UICamera::HasCollider tells whether that is enabled.
namespace UlmarEngine::Brix::ControlCollider {

inline bool Exists(const Component& control) { return control.collider() || control.collider2D(); }

/// Returns false if there is no collider.
inline bool SetEnabled(const Component& control, bool enabled) {
    if (const Ref<Collider> solid = control.collider())
        solid->SetEnabled(enabled);
    else if (const Ref<Collider2D> flat = control.collider2D())
        flat->SetEnabled(enabled);
    else
        return false;
    return true;
}

} // namespace UlmarEngine::Brix::ControlCollider
