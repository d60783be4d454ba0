#pragma once
#include "Runtime/Physics/Colliders/PrimitiveCollider.h"

class CapsuleCollider : public PrimitiveCollider {
    ENGINE_CLASS(CapsuleCollider, PrimitiveCollider, 136)
public:
    enum Direction : int { kAlongX, kAlongY, kAlongZ }; // other stored values count as kAlongY

    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius); // the cylinder keeps its length until the height is set or the scale changes
    float GetHeight() const { return m_Height; } // from tip to tip
    void SetHeight(float height);
    int GetDirection() const { return m_Direction; }
    void SetDirection(int direction);
    /// The radius is scaled by the larger of x and z, and the height by y, for any direction of the capsule.
    PhysicsKit::CapsuleGeometry GetGlobalExtents() const;

    void ResetToDefaults() override;
    void ResetFromContext() override;

private:
    static constexpr float kDefaultRadius = 0.5f;
    PhysicsKit::Geometry GetScaledGeometry() const override { return GetGlobalExtents(); }
    ShapeOffset GetShapeOffset() const override;
    PhysicsKit::CCDSkeleton CreateConvexMeshOfShape(float scale) const override;

    float m_Radius = kDefaultRadius;
    float m_Height = 1;
    int m_Direction = kAlongY;
};
