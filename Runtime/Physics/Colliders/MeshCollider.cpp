#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Platform/Physics/Cooking.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/Cooking/CollisionMesh.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void MeshCollider::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_SmoothSphereCollisions, "m_SmoothSphereCollisions");
    transfer.Transfer(m_Convex, "m_Convex");
    transfer.Align();
    transfer.Transfer(m_Mesh, "m_Mesh");
}
IMPLEMENT_TRANSFER(MeshCollider)

void MeshCollider::ResetToDefaults() {
    m_SmoothSphereCollisions = false;
    m_Convex = false;
    ResetFromContext();
}

void MeshCollider::ResetFromContext() {
    const MeshFilter* filter = GetGameObject() ? GetGameObject()->FindComponent<MeshFilter>() : nullptr;
    if (filter && m_Mesh.GetInstanceID() == 0) SetSharedMesh(filter->GetMeshPPtr());
}

const PhysicsKit::MeshGeometry& MeshCollider::GetGeometry() const {
    return std::get<PhysicsKit::MeshGeometry>(m_Shape->GetDesc().geometry);
}

void MeshCollider::AwakeAfterLoad(AwakeMode mode) {
    bool isStale = m_Shape && (GetGeometry().mesh->IsConvex() != m_Convex ||
                               GetGeometry().smoothSphereCollisions != m_SmoothSphereCollisions ||
                               m_Mesh.GetInstanceID() != m_MeshInUse);
    if (isStale) Cleanup();
    Super::AwakeAfterLoad(mode);
}

void MeshCollider::SetSharedMesh(PPtr<Mesh> mesh) {
    m_Mesh = mesh;
    if (mesh.GetInstanceID() != m_MeshInUse) ForceRecreate();
}

void MeshCollider::SetConvex(bool convex) {
    m_Convex = convex;
    if (m_Shape) Create(nullptr);
}

void MeshCollider::Create(const Rigidbody* ignoredBody) {
    Cleanup();
    Mesh* mesh = m_Mesh;
    m_MeshInUse = mesh ? mesh->GetInstanceID() : 0;
    if (!mesh || mesh->GetVertexCount() == 0 || mesh->GetPrimitiveCount() == 0) return;

    Matrix3x3f scale;
    const int scaleKind = GetVisibleScaleMatrix(GetTransform(), scale);
    PhysicsKit::CookedMesh* cooked;
    if (scaleKind != kNoScale || mesh->IsSharedPhysicsMeshModified())
        cooked = m_PrivateMesh = CreateNxMeshFromMesh(*mesh, m_Convex, Matrix4x4f(scale), scaleKind);
    else
        cooked = m_Convex ? mesh->GetSharedConvexMesh() : mesh->GetSharedTriangleMesh();
    if (!cooked) return;
    mesh->AddObjectUser(m_MeshUserNode);
    CreateShape(*cooked, ignoredBody);
}

void MeshCollider::CreateShape(PhysicsKit::CookedMesh& cooked, const Rigidbody* ignoredBody) {
    FinalizeCreate(PhysicsKit::MeshGeometry{&cooked, m_SmoothSphereCollisions}, ignoredBody);
    if (!m_Shape) Cleanup();
}

void MeshCollider::Cleanup() {
    m_MeshUserNode.Leave();
    Super::Cleanup();
    if (m_PrivateMesh) m_PrivateMesh->Release();
    m_PrivateMesh = nullptr;
}

void MeshCollider::ReCreate() {
    if (!m_Shape) return;
    PhysicsKit::CookedMesh& cooked = *GetGeometry().mesh;
    Super::Cleanup();
    CreateShape(cooked, nullptr);
}

void MeshCollider::TransformChanged(int changes) {
    Super::TransformChanged(changes);
    if (m_Shape)
        FollowTransform(changes);
    else
        CreateShapeIfNeeded();
}
