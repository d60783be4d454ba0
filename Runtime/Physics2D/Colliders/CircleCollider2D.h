#pragma once
#include "Runtime/Physics2D/Colliders/Collider2D.h"

/// It stays a circle under any scale: the larger of the x and y scales applies.
class CircleCollider2D : public Collider2D {
    ENGINE_CLASS(CircleCollider2D, Collider2D, 58)
public:
    void ResetToDefaults() override;
    void ResetFromContext() override;
    void CheckConsistency() override;

private:
    static constexpr float kDefaultRadius = 0.5f;
    void Create(const Placement& placement) override;

    float m_Radius = kDefaultRadius;
    Vector2f m_Center;
};
