#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Physics moves its game object in the plane of x and y.
class Rigidbody2D : public Component {
public:
    static void Describe(Description<Rigidbody2D>& type);
    void SetIsKinematic(bool isKinematic); ///< forces don't move it, only its transform does
};

} // namespace UlmarEngine
