#pragma once
#include "Runtime/Physics/Colliders/Collider.h"

/// What box, sphere and capsule share: a centre, and a geometry that follows from their fields and the lossy scale. It
/// is no class of the object model.
class PrimitiveCollider : public Collider {
public:
    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center);

    void Create(const Rigidbody* ignoredBody) override;
    void TransformChanged(int changes) override;
    void AwakeAfterLoad(AwakeMode mode) override;

protected:
    virtual PhysicsKit::Geometry GetScaledGeometry() const = 0;
    ShapeOffset GetShapeOffset() const override { return {m_Center, {}}; }
    void ScaleChanged() override;
    void Resize(); // after a setter

    Vector3f m_Center;
};
