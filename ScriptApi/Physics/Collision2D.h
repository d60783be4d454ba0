#pragma once
#include "ScriptApi/Math/Vector2.h"
#include "ScriptApi/Physics/Collider2D.h"
#include "ScriptApi/Physics/Rigidbody2D.h"

namespace UlmarEngine {

/// One point of a Collision2D.
struct ContactPoint2D {
    static void Describe(Description<ContactPoint2D>& type) { type.Struct("UlmarEngine.ContactPoint2D"); }
    const Vector2& point() const { return m_Point; }
    const Vector2& normal() const { return m_Normal; }             ///< points towards the receiver of the message
    const Ref<Collider2D>& collider() const { return m_Collider; } ///< the collider that was hit
    const Ref<Collider2D>& otherCollider() const { return m_OtherCollider; } ///< the receiver's own collider

    Vector2 m_Point, m_Normal;
    Ref<Collider2D> m_Collider, m_OtherCollider;
};

/// What OnCollisionEnter2D, OnCollisionStay2D and OnCollisionExit2D are told about the other side.
class Collision2D : public ScriptObject {
public:
    static void Describe(Description<Collision2D>& type) { type.Class<ScriptObject>("UlmarEngine.Collision2D"); }
    const Ref<Rigidbody2D>& rigidbody() const { return m_Rigidbody; } ///< the other object's rigid body, or null
    const Ref<Collider2D>& collider() const { return m_Collider; }
    const Array<ContactPoint2D>& contacts() const { return m_Contacts; }
    /// Velocity of the receiver, relative to the other object.
    const Vector2& relativeVelocity() const { return m_RelativeVelocity; }

    Ref<Rigidbody2D> m_Rigidbody;
    Ref<Collider2D> m_Collider;
    Array<ContactPoint2D> m_Contacts;
    Vector2 m_RelativeVelocity;
};

} // namespace UlmarEngine
