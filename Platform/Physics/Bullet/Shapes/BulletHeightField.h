#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include "Platform/Physics/Geometry.h"
#include "Platform/Physics/HeightField.h"
#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <vector>

namespace PhysicsKit {

/// Reference-counted samples: one reference is the creator's, and each shape has one.
class BulletHeightField final : public HeightField {
public:
    void Retain() { ++m_Users; }
    void Release() override;
    bool LoadFromDesc(const HeightFieldDesc& desc) override;

private:
    friend class HeightFieldShape;
    int m_Users = 1;
    int m_RowCount = 0;
    int m_ColumnCount = 0;
    int m_Lowest = 0;
    int m_Highest = 0;
    std::vector<HeightFieldSample> m_Samples;
};

/// A height field with its scales, as a triangle mesh. The cell at sample n has the triangles 2n and 2n + 1.
class HeightFieldShape final : public btConcaveShape {
public:
    explicit HeightFieldShape(const HeightFieldGeometry& geometry);
    int GetTriangleMaterial(int triangle) const;
    float GetCellSize() const { return std::min(m_Scale.x(), m_Scale.z()); }

    void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override;
    void getAabb(const btTransform& pose, btVector3& low, btVector3& high) const override;
    const btVector3& getLocalScaling() const override { return m_Scale; }
    const char* getName() const override { return "HeightField"; }
    // Required by the base class. Only Bullet's world calls them.
    void setLocalScaling(const btVector3&) override {}
    void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }

private:
    btVector3 GetCorner(int row, int column) const;

    const BulletHeightField& m_Field;
    btVector3 m_Scale;
    int m_MaterialHighBits;
    int m_HoleMaterial;
};

} // namespace PhysicsKit
