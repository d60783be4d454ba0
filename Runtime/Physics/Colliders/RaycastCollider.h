#pragma once
#include "Runtime/Physics/Colliders/Collider.h"

/// A single ray downwards from its centre, on which a body can stand. It has no mass, and stays on its body even if its
/// transform gets another parent.
class RaycastCollider : public Collider {
    ENGINE_CLASS(RaycastCollider, Collider, 140)
public:
    void SetLength(float length);
    void SetCenter(const Vector3f& center);
    float GetGlobalLength() const;

    bool HasMass() const override { return false; }
    void Create(const Rigidbody* ignoredBody) override;
    void TransformChanged(int changes) override;
    void ResetToDefaults() override;
    void ResetFromContext() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    PhysicsKit::Geometry GetScaledGeometry() const;
    ShapeOffset GetShapeOffset() const override;
    void ScaleChanged() override { m_Shape->SetGeometry(GetScaledGeometry()); }

    Vector3f m_Center;
    float m_Length = 1;
};
