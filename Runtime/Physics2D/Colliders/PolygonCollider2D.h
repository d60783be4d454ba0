#pragma once
#include "Runtime/Physics2D/Colliders/PolygonColliderBase2D.h"

/// A polygon collider with paths of its own. Without any, it follows the sprite beside it roughly, with few corners: it
/// fills the hollow of an L or a small valley, so these need their paths given.
class PolygonCollider2D : public PolygonColliderBase2D {
    ENGINE_CLASS(PolygonCollider2D, PolygonColliderBase2D, 60)
public:
    std::span<const Polygon2D::Path> GetPaths() const override { return m_Poly.GetPaths(); }

    /// One regular path, clockwise from the top. The fixtures follow when they are next built.
    void CreatePrimitive(int sides, Vector2f radius, Vector2f center);

    void ResetToDefaults() override;
    void ResetFromContext() override;

private:
    Polygon2D m_Poly;
};
