#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Physics/Colliders/Collider.h"

class Mesh;

/// Collides with a mesh's triangles, or with their convex hull. Cooked meshes can't be scaled: unscaled colliders share
/// the one that the mesh keeps, and a scaled collider cooks its own, for a new shape whenever its scale changes.
class MeshCollider : public Collider {
    ENGINE_CLASS(MeshCollider, Collider, 64)
public:
    PPtr<Mesh> GetSharedMesh() const { return m_Mesh; }
    void SetSharedMesh(PPtr<Mesh> mesh); // does nothing for the mesh in use, even if that has changed
    bool IsConvex() const { return m_Convex; }
    void SetConvex(bool convex);

    void Create(const Rigidbody* ignoredBody) override;
    void Cleanup() override;
    void ReCreate() override; // keeps the cooked mesh
    void TransformChanged(int changes) override;
    void MeshWillBeDeleted(Mesh*) { Cleanup(); }

    void ResetToDefaults() override;
    void ResetFromContext() override; // without a mesh, it takes that of a MeshFilter
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    void ScaleChanged() override { Create(nullptr); }
    void CreateShape(PhysicsKit::CookedMesh& cooked, const Rigidbody* ignoredBody);
    const PhysicsKit::MeshGeometry& GetGeometry() const;

    bool m_SmoothSphereCollisions = false;
    bool m_Convex = false;
    PPtr<Mesh> m_Mesh{0};

    InstanceID m_MeshInUse = 0;                      // the mesh that was cooked last
    PhysicsKit::CookedMesh* m_PrivateMesh = nullptr; // owned; null while it uses the shared one
    MemberList<Object>::Node m_MeshUserNode{this};
};
