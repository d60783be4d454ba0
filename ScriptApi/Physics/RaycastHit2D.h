#pragma once
#include "ScriptApi/Physics/Collider2D.h"

namespace UlmarEngine {

/// Where a ray meets a 2D collider. Without a collider it met none, and the rest is 0.
struct RaycastHit2D {
    static void Describe(Description<RaycastHit2D>& type) { type.Struct("UlmarEngine.RaycastHit2D"); }
    const Vector2& point() const { return m_Point; }
    const Vector2& normal() const { return m_Normal; }
    float fraction() const { return m_Fraction; } ///< of the distance that was asked for
    const Ref<Collider2D>& collider() const { return m_Collider; }
    Ref<Rigidbody2D> rigidbody() const; ///< the one that the collider belongs to, or null
    Ref<Transform> transform() const;   ///< the rigid body's; the collider's when it has none

    Vector2 m_Centroid; ///< of the shape that was cast
    Vector2 m_Point, m_Normal;
    float m_Distance = 0, m_Fraction = 0;
    Ref<Collider2D> m_Collider;
};

} // namespace UlmarEngine
