#pragma once
#include "Platform/Physics/Bullet/Shapes/MassProperties.h"
#include "Platform/Physics/Cooking.h"
#include <BulletCollision/CollisionShapes/btCollisionShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <memory>
#include <span>
#include <vector>

namespace PhysicsKit {

/// Reference-counted triangles: one reference is the creator's, and each shape has one.
class BulletMesh final : public CookedMesh {
public:
    BT_DECLARE_ALIGNED_ALLOCATOR();
    BulletMesh(std::vector<Vec3> vertices, std::vector<uint16_t> indices, bool convex, bool flipped);

    void Retain() { ++m_Users; }
    void Release() override;
    bool IsConvex() const override { return m_Shape->isConvex(); }
    /// True if each triangle has its second and third corner exchanged, so that it faces the other way.
    bool IsFlipped() const { return m_IsFlipped; }

    btCollisionShape& GetCollisionShape() const { return *m_Shape; }
    const MassProperties& GetMassProperties() const { return m_MassProperties; }
    size_t GetTriangleCount() const { return m_Indices.size() / 3; } // of a hull, those of its faces
    void GetTriangle(size_t index, btVector3 corners[3]) const;
    /// False if a hull has faces that are nearly level with each other, as those of a domed lid.
    bool HasClearFaces() const { return m_HasClearFaces; }
    std::span<const btVector3> GetNormals() const { return m_Normals; }
    /// Finds the corners of the hull's face that looks most in this direction, counterclockwise as seen from outside.
    /// Returns its normal.
    btVector3 FindFace(const btVector3& direction, std::vector<btVector3>& corners) const;

private:
    btVector3 GetOuterNormal(size_t triangle) const;
    bool AreFacesClear() const;

    int m_Users = 1;
    std::vector<Vec3> m_Vertices;
    std::vector<uint16_t> m_Indices;
    bool m_IsFlipped;
    btTriangleIndexVertexArray m_Triangles; // a view of the vertices and indices; empty for a hull
    std::unique_ptr<btCollisionShape> m_Shape;
    MassProperties m_MassProperties;
    std::vector<btVector3> m_Normals; // of a hull's triangles, outwards
    bool m_HasClearFaces = false;
};

} // namespace PhysicsKit
