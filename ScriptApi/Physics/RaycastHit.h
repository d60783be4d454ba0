#pragma once
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

/// Where a ray meets a collider.
struct RaycastHit {
    static void Describe(Description<RaycastHit>& type) { type.Struct("UlmarEngine.RaycastHit"); }
    const Vector3& point() const { return m_Point; }
    const Vector3& normal() const { return m_Normal; }
    float distance() const { return m_Distance; } ///< from the ray's origin
    const Ref<Collider>& collider() const { return m_Collider; }
    Ref<Rigidbody> rigidbody() const; ///< the rigid body that the collider belongs to, or null

    Vector3 m_Point, m_Normal;
    int32_t m_FaceID = 0; ///< triangle index, for mesh colliders
    float m_Distance = 0;
    Vector2 m_UV; ///< barycentric weights of that triangle's second and third corner
    Ref<Collider> m_Collider;
};

} // namespace UlmarEngine
