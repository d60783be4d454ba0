#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Physics/Colliders/Collider.h"

class Mesh;

/// Collides with a mesh's triangles, or with their convex hull. A cooked mesh can't be scaled: unscaled colliders share
/// the mesh's own, and a scaled one cooks a copy whenever its scale changes.
class MeshCollider : public Collider {
    ENGINE_CLASS(MeshCollider, Collider, 64)
public:
    PPtr<Mesh> GetSharedMesh() const { return m_Mesh; }
    void SetSharedMesh(PPtr<Mesh> mesh); // the one in use is not cooked again, even if it has changed
    bool IsConvex() const { return m_Convex; }
    void SetConvex(bool convex);

    void Create(const Rigidbody* ignoredBody) override;
    void Cleanup() override;
    void ReCreate() override; // without cooking
    void TransformChanged(int changes) override;
    void MeshWillBeDeleted(Mesh*) { Cleanup(); }

    void ResetToDefaults() override;
    void ResetFromContext() override; // takes the mesh of a MeshFilter, if it has none
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    void ScaleChanged() override { Create(nullptr); }
    void CreateShape(PhysicsKit::CookedMesh& cooked, const Rigidbody* ignoredBody);
    const PhysicsKit::MeshGeometry& GetGeometry() const;

    bool m_SmoothSphereCollisions = false;
    bool m_Convex = false;
    PPtr<Mesh> m_Mesh{0};

    InstanceID m_MeshInUse = 0;                      // what the last Create found
    PhysicsKit::CookedMesh* m_PrivateMesh = nullptr; // owned; null while it shares
    MemberList<Object>::Node m_MeshUserNode{this};
};
