#pragma once
#include "Runtime/Physics/Colliders/Collider.h"

/// The base of box, sphere and capsule: a centre, and a geometry that follows from their fields and the lossy scale. It
/// is not registered as an engine class.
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
    // For setters: update the shape and its body's mass
    void Resize();
    void Resize(const PhysicsKit::Geometry& geometry); // needs a shape

    Vector3f m_Center;
};
