#pragma once
#include "Runtime/Physics/Colliders/PrimitiveCollider.h"

/// A box. Widgets use it to be found by touches, so it may be flat and is cheap to resize.
class BoxCollider : public PrimitiveCollider {
    ENGINE_CLASS(BoxCollider, PrimitiveCollider, 65)
public:
    const Vector3f& GetSize() const { return m_Size; }
    void SetSize(const Vector3f& size);
    Vector3f GetGlobalExtents() const; // half the size, times the transform's scale

    void ResetToDefaults() override;
    void ResetFromContext() override;

private:
    PhysicsKit::Geometry GetScaledGeometry() const override;
    PhysicsKit::CCDSkeleton CreateConvexMeshOfShape(float scale) const override;

    Vector3f m_Size{1, 1, 1};
};
