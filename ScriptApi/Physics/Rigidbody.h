#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Lets physics move its game object.
class Rigidbody : public Component {
public:
    static void Describe(Description<Rigidbody>& type);
    void SetUseGravity(bool useGravity);
    void SetIsKinematic(bool isKinematic); ///< a kinematic body is moved by its transform only, not by forces
    void SetPosition(const Vector3& position);
    Quaternion rotation() const;
    /// Rotates the body in the next step, which moves touching bodies along.
    void MoveRotation(const Quaternion& rot);
};

} // namespace UlmarEngine
