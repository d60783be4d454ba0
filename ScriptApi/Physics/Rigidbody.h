#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Physics moves its game object.
class Rigidbody : public Component {
public:
    static void Describe(Description<Rigidbody>& type);
    void SetUseGravity(bool useGravity);
    void SetIsKinematic(bool isKinematic); ///< forces don't move it, only its transform does
    void SetPosition(const Vector3& position);
    Quaternion rotation() const;
    void MoveRotation(const Quaternion& rot); ///< turns it in the next step, so that it takes along what touches it
};

} // namespace UlmarEngine
