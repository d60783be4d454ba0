#pragma once
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// The shape of a game object for 2D physics, in the xy plane.
class Collider2D : public Behaviour {
public:
    static void Describe(Description<Collider2D>& type);
    void SetIsTrigger(bool isTrigger);          ///< a trigger reports what enters it, but doesn't collide
    Ref<Rigidbody2D> attachedRigidbody() const; ///< null for a static collider
};

} // namespace UlmarEngine
