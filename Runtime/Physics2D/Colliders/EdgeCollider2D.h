#pragma once
#include "Runtime/Physics2D/Colliders/Collider2D.h"

/// An open polyline with no inside, for floors and walls.
class EdgeCollider2D : public Collider2D {
    ENGINE_CLASS(EdgeCollider2D, Collider2D, 68)
public:
    bool SetPoints(std::span<const Vector2f> points); // fewer than two are refused: returns false

    void ResetToDefaults() override;
    void ResetFromContext() override;

private:
    void Create(const Placement& placement) override;

    Vector<Vector2f, MemLabel::DynamicArray> m_Points;
};
