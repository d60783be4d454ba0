#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Lets physics move its game object in the xy plane.
class Rigidbody2D : public Component {
public:
    static void Describe(Description<Rigidbody2D>& type);
    void SetIsKinematic(bool isKinematic); ///< a kinematic body is moved by its transform only, not by forces
};

} // namespace UlmarEngine
