#pragma once
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// The shape of a game object in the plane of x and y.
class Collider2D : public Behaviour {
public:
    static void Describe(Description<Collider2D>& type);
    void SetIsTrigger(bool isTrigger);          ///< it tells of what enters it, and stops nothing
    Ref<Rigidbody2D> attachedRigidbody() const; ///< or null
};

} // namespace UlmarEngine
