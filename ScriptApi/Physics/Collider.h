#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// The shape of a game object for physics and for rays. With a rigid body on its game object or above, it moves with
/// that; without one it stands still.
class Collider : public Component {
public:
    static void Describe(Description<Collider>& type);
    bool enabled() const;
    void SetEnabled(bool enabled);
    Ref<Rigidbody> attachedRigidbody() const; ///< or null
    bool isTrigger() const;                   ///< it tells of what enters it, and stops nothing
    void SetIsTrigger(bool isTrigger);
};

} // namespace UlmarEngine
