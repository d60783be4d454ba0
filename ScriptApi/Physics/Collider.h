#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// The shape of a game object for collisions and raycasts. It moves with the rigid body on its game object or above,
/// and is static without one.
class Collider : public Component {
public:
    static void Describe(Description<Collider>& type);
    bool enabled() const;
    void SetEnabled(bool enabled);
    Ref<Rigidbody> attachedRigidbody() const; ///< null for a static collider
    bool isTrigger() const;                   ///< reports what enters it, but doesn't collide
    void SetIsTrigger(bool isTrigger);
};

} // namespace UlmarEngine
