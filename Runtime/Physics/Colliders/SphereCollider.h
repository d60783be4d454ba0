#pragma once
#include "Runtime/Physics/Colliders/PrimitiveCollider.h"

class SphereCollider : public PrimitiveCollider {
    ENGINE_CLASS(SphereCollider, PrimitiveCollider, 135)
public:
    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius);
    float GetGlobalRadius() const; // scaled by the largest axis of the transform's scale

    void ResetToDefaults() override;
    void ResetFromContext() override;

private:
    static constexpr float kDefaultRadius = 0.5f;
    PhysicsKit::Geometry GetScaledGeometry() const override { return PhysicsKit::SphereGeometry{GetGlobalRadius()}; }
    PhysicsKit::CCDSkeleton CreateConvexMeshOfShape(float scale) const override;

    float m_Radius = kDefaultRadius;
};
