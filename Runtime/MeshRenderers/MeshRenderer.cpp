#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/MeshRenderers/MeshBatching.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr float kScaleTolerance = 1e-5f; // for each element of the scale matrix

template <class Kind> void MeshRenderer::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(MeshRenderer)

void MeshRenderer::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    UpdateCachedMesh();
}

void MeshRenderer::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    ClearScaledMesh();
}

void MeshRenderer::ReleaseMainThreadResources() {
    ClearScaledMesh();
    m_MeshUserNode.Leave();
    m_CachedMesh = nullptr;
    Super::ReleaseMainThreadResources();
}

// ---- The mesh

void MeshRenderer::SetSharedMesh(PPtr<Mesh> mesh) {
    m_SharedMesh = mesh;
    UpdateCachedMesh();
}

void MeshRenderer::UpdateCachedMesh() {
    Mesh* mesh = m_SharedMesh;
    if (mesh == m_CachedMesh) return;
    if (m_CachedMesh) ClearSubsetIndices(); // they refer to parts of the old mesh
    m_CachedMesh = mesh;
    m_MeshUserNode.Leave();
    if (mesh) mesh->AddObjectUser(m_MeshUserNode);
    OnDidModifyMesh();
}

void MeshRenderer::OnDidModifyMesh() {
    m_MeshModified = m_ScaleCheckPending = true;
    TransformChanged();
}

void MeshRenderer::OnDidModifyMeshDelete(Mesh*) {
    m_CachedMesh = nullptr;
    m_MeshUserNode.Leave();
    ClearScaledMesh();
}

int MeshRenderer::GetStaticBatchIndex() const {
    return m_CachedMesh && IsStaticallyBatched() ? m_CachedMesh->GetInstanceID() : 0;
}

uint32_t MeshRenderer::GetSortingMeshID() const { return m_CachedMesh ? m_CachedMesh->GetInternalMeshID() : 0; }

void MeshRenderer::SetSubsetIndex(int index, int subset) {
    Super::SetSubsetIndex(index, subset);
    ClearScaledMesh();
}

void MeshRenderer::UpdateLocalAABB() {
    localAABB = {};
    if (!m_CachedMesh) return;
    if (!IsStaticallyBatched()) {
        localAABB = m_CachedMesh->GetBounds();
        return;
    }
    MinMaxAABB box;
    for (int i = 0; i < GetMaterialCount(); ++i)
        if (const SubMesh* subMesh = m_CachedMesh->GetSubMeshClamped(GetSubsetIndex(i)))
            box = MinMaxAABB::Combine(box, MinMaxAABB(subMesh->localAABB));
    if (!box.IsEmpty()) localAABB = AABB(box);
}

// ---- The scaled copy

static bool CanBakeScale(const Mesh& mesh) { return mesh.HasVertexData() && mesh.HasIndexData(); }

void MeshRenderer::UpdateTransformInfo() {
    Super::UpdateTransformInfo();
    // A scale that can't be baked is ignored, so it must not flip the faces either.
    if (transformType & kNonUniformScale && m_CachedMesh && !CanBakeScale(*m_CachedMesh)) transformType &= ~kMirrored;
}

void MeshRenderer::OnTransformChanged(int changes) {
    // A new parent brings its own scale; turning below a non-uniformly scaled parent changes the skew.
    if (changes & (kScaleChanged | kParentChanged) || (m_ScaledMesh && changes & kRotationChanged))
        m_ScaleCheckPending = true;
    TransformChanged(changes);
}

Mesh* MeshRenderer::GetMeshForRendering() {
    if (!m_CachedMesh || IsStaticallyBatched()) return m_CachedMesh;
    if (m_ScaleCheckPending) {
        UpdateScaledMesh();
        m_ScaleCheckPending = m_MeshModified = false;
    }
    return m_ScaledMesh ? m_ScaledMesh->mesh.Deref() : m_CachedMesh;
}

void MeshRenderer::UpdateScaledMesh() {
    Matrix4x4f matrix, scale;
    float uniformScale;
    const int scaleKind = GetTransformForRendering().GetMatrixAndScale(matrix, scale, uniformScale);
    if (!(scaleKind & kNonUniformScale) || !CanBakeScale(*m_CachedMesh)) return ClearScaledMesh();

    if (!m_ScaledMesh) m_ScaledMesh = std::make_unique<ScaledMesh>();
    Mesh* copy = m_ScaledMesh->mesh;
    if (copy && !m_MeshModified && CompareApproximately(m_ScaledMesh->scale, scale, kScaleTolerance)) return;
    if (!copy) {
        copy = CreateObject<Mesh>();
        copy->SetHideFlags(kHideAndDontSave);
    }
    m_ScaledMesh->mesh = copy;
    m_ScaledMesh->scale = scale;
    copy->CopyTransformed(*m_CachedMesh, scale);
}

void MeshRenderer::ClearScaledMesh() {
    if (m_ScaledMesh) DeleteSingleObject(m_ScaledMesh->mesh);
    m_ScaledMesh.reset();
    m_ScaleCheckPending = true;
}

// ---- Drawing

void MeshRenderer::Render(int subsetIndex, const VertexChannelBindings& channels) {
    Mesh* mesh = GetMeshForRendering();
    if (!mesh) return;
    SendCustomPropertiesToDevice();
    DrawMeshSubset(channels, *mesh, subsetIndex);
}

void MeshRenderer::RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) {
    DrawMeshInstances(instances, channels);
}
