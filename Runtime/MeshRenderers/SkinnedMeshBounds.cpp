// A skinned mesh renderer's bone matrices, and its bounds and world matrix, which depend on them.
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"

static constexpr float kUniformScaleTolerance = 1e-5f;

bool SkinnedMeshRenderer::GetBoneWorldMatrices(std::span<Matrix4x4f> matrices) {
    if (matrices.empty()) return false;
    if (m_Bones.empty())
        return m_AnimatorBones.BindToAnimator(*GetGameObject(), *m_CachedMesh) &&
               m_AnimatorBones.GetBoneWorldMatrices(matrices.data());
    if (matrices.size() > m_Bones.size()) return false;

    bool hasAnyBone = false;
    for (size_t i = 0; i < matrices.size(); ++i) {
        const Transform* bone = m_Bones[i];
        matrices[i] = bone ? bone->GetLocalToWorldMatrix() : Matrix4x4f();
        hasAnyBone = hasAnyBone || bone;
    }
    return hasAnyBone;
}

bool SkinnedMeshRenderer::ComputeBoundsFromBones(const Matrix4x4f& worldToSpace, AABB& bounds) {
    if (!m_CachedMesh) return false;
    TempVector<Matrix4x4f> bones(m_CachedMesh->GetBindposes().size());
    if (!GetBoneWorldMatrices(bones) || size_t(m_CachedMesh->GetMaxBoneIndex()) >= bones.size()) return false;

    const std::span<const MinMaxAABB> boneBounds = m_CachedMesh->GetCachedBonesBounds();
    MinMaxAABB box;
    for (size_t i = 0; i < bones.size(); ++i)
        if (!boneBounds[i].IsEmpty())
            box = MinMaxAABB::Combine(box, MinMaxAABB(TransformAABB(AABB(boneBounds[i]), worldToSpace * bones[i])));
    if (box.IsEmpty()) return false;
    bounds = AABB(box);
    return true;
}

void SkinnedMeshRenderer::UpdateDirtyAABB() {
    if (!m_DirtyAABB) return;
    const AABB former = m_AABB;
    if (m_CachedMesh && !m_CachedMesh->HasSkin()) {
        m_AABB = m_CachedMesh->GetBounds();
        m_DirtyAABB = !GetBlendShapeCount(); // without skin and blend shapes, a script is still filling the mesh
    } else {
        m_AABB = {};
        m_DirtyAABB = !ComputeBoundsFromBones(GetActualRootBone().GetWorldToLocalMatrix(), m_AABB);
    }
    // A further mesh may come while its hero lies on the ground, so the box never shrinks.
    if (m_MeasuredAABB) m_AABB = AABB(MinMaxAABB::Combine(MinMaxAABB(former), MinMaxAABB(m_AABB)));
    if (!m_DirtyAABB) m_MeasuredAABB = true;
}

void SkinnedMeshRenderer::UpdateTransformInfo() {
    const Transform& root = GetActualRootBone();
    Vector3f position;
    Quaternionf rotation;
    const int scaleKind = root.GetWorldPoseAndScaleKind(position, rotation);
    const bool isSkinned = !m_CachedMesh || m_CachedMesh->HasSkin();

    // Bones bring the root's scale into the vertices; blend shapes alone leave it to the world matrix.
    transformType = scaleKind & kMirrored;
    inverseScale = 1;
    if (isSkinned || scaleKind == kNoScale) {
        worldMatrix.SetTR(position, rotation);
    } else {
        float uniformScale = 1;
        worldMatrix = root.GetLocalToWorldMatrix();
        transformType |= worldMatrix.ClassifyScale(uniformScale, kUniformScaleTolerance);
        inverseScale = 1 / uniformScale;
    }
    if (GetBonesPerVertex() != 1) transformType |= kNonUniformScaleTransform; // blending shortens normals

    if (m_UpdateWhenOffscreen && isSkinned && ComputeBoundsFromBones(Matrix4x4f(), worldAABB)) {
        localAABB = InverseTransformAABBByTR(worldAABB, position, rotation);
        return;
    }
    UpdateDirtyAABB();
    if (scaleKind == kNoScale) {
        localAABB = m_AABB;
        worldAABB = TransformAABBByTR(m_AABB, position, rotation);
    } else {
        Matrix4x4f worldToUnscaledRoot;
        worldToUnscaledRoot.SetTRInverse(position, rotation);
        localAABB = TransformAABB(m_AABB, worldToUnscaledRoot * root.GetLocalToWorldMatrix());
        worldAABB = TransformAABB(m_AABB, root.GetLocalToWorldMatrix());
    }
}

AABB SkinnedMeshRenderer::GetLocalAABB() {
    const TransformInfo& info = GetTransformInfo();
    return m_UpdateWhenOffscreen ? info.localAABB : m_AABB;
}

void SkinnedMeshRenderer::SetLocalAABB(const AABB& bounds) {
    m_AABB = bounds;
    m_DirtyAABB = m_MeasuredAABB = false;
    BoundsChanged();
}
