#pragma once
#include "ScriptApi/Physics/Collider2D.h"

namespace UlmarEngine {

/// Where a ray meets a 2D collider. If the collider is null, the ray hit nothing, and the other values are 0.
struct RaycastHit2D {
    static void Describe(Description<RaycastHit2D>& type) { type.Struct("UlmarEngine.RaycastHit2D"); }
    const Vector2& point() const { return m_Point; }
    const Vector2& normal() const { return m_Normal; }
    float fraction() const { return m_Fraction; } ///< part of the requested distance, from 0 to 1
    const Ref<Collider2D>& collider() const { return m_Collider; }
    Ref<Rigidbody2D> rigidbody() const; ///< the rigid body that the collider belongs to, or null
    Ref<Transform> transform() const;   ///< the rigid body's transform, or the collider's if there is no body

    Vector2 m_Centroid; ///< centroid of the cast shape
    Vector2 m_Point, m_Normal;
    float m_Distance = 0, m_Fraction = 0;
    Ref<Collider2D> m_Collider;
};

} // namespace UlmarEngine
