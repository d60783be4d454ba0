#pragma once
#include "ScriptApi/Physics/Collider.h"
#include "ScriptApi/Physics/Rigidbody.h"

namespace UlmarEngine {

/// One point of a Collision.
struct ContactPoint {
    static void Describe(Description<ContactPoint>& type) { type.Struct("UlmarEngine.ContactPoint"); }
    const Vector3& point() const { return m_Point; }
    const Vector3& normal() const { return m_Normal; } ///< points towards the receiver of the message
    const Ref<Collider>& thisCollider() const { return m_ThisCollider; }
    const Ref<Collider>& otherCollider() const { return m_OtherCollider; }

    Vector3 m_Point, m_Normal;
    Ref<Collider> m_ThisCollider, m_OtherCollider;
};

/// What OnCollisionEnter, OnCollisionStay and OnCollisionExit are told about the other side.
class Collision : public ScriptObject {
public:
    static void Describe(Description<Collision>& type) { type.Class<ScriptObject>("UlmarEngine.Collision"); }
    /// Velocity of the other object, relative to the receiver.
    const Vector3& relativeVelocity() const { return m_RelativeVelocity; }
    const Ref<Rigidbody>& rigidbody() const { return m_Rigidbody; } ///< the other object's rigid body, or null
    /// The other object's first collider; the contacts name those that touch.
    const Ref<Collider>& collider() const { return m_Collider; }
    const Array<ContactPoint>& contacts() const { return m_Contacts; }

    Vector3 m_RelativeVelocity;
    Ref<Rigidbody> m_Rigidbody;
    Ref<Collider> m_Collider;
    Array<ContactPoint> m_Contacts;
};

} // namespace UlmarEngine
