#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/InstantiateMesh.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void MeshFilter::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Mesh, "m_Mesh", kBasicField);
}
IMPLEMENT_TRANSFER(MeshFilter)

void MeshFilter::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    AssignMeshToRenderer();
}

void MeshFilter::SetMesh(PPtr<Mesh> mesh) {
    m_Mesh = mesh;
    AssignMeshToRenderer();
}

void MeshFilter::AssignMeshToRenderer() {
    if (!GetGameObject()) return;
    if (Component* renderer = GetGameObject()->FindComponentOfExactClass(MeshRenderer::kClassID))
        static_cast<MeshRenderer*>(renderer)->SetSharedMesh(m_Mesh);
    if (assignMeshToEmitter) assignMeshToEmitter(*GetGameObject(), m_Mesh);
}

Mesh& MeshFilter::GetInstantiatedMesh() {
    Mesh& mesh = InstantiateMeshForOwner(m_Mesh, *this);
    SetMesh(&mesh);
    return mesh;
}
