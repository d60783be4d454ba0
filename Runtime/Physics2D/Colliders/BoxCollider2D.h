#pragma once
#include "Runtime/Physics2D/Colliders/Collider2D.h"

/// Corners that end up less than 0.05 apart are welded, so a box thinner than that has no fixture.
class BoxCollider2D : public Collider2D {
    ENGINE_CLASS(BoxCollider2D, Collider2D, 61)
public:
    Vector2f GetSize() const { return m_Size; }
    Vector2f GetCenter() const { return m_Center; }
    void SetSize(Vector2f size);
    void SetCenter(Vector2f center);

    void ResetToDefaults() override;
    void ResetFromContext() override;
    void CheckConsistency() override;

private:
    void Create(const Placement& placement) override;

    Vector2f m_Size, m_Center;
};
