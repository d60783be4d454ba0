#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/MeshRenderers/BlendshapePropertyBinding.h"
#include "Runtime/MeshRenderers/DeformSkinnedMesh.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Transfer/FormerFieldNames.h"
#include "Runtime/Transfer/Transfer.h"
#include <optional>

static std::optional<MemberList<SkinnedMeshRenderer>> s_VisibleSkinnedMeshList;
static const BlendshapePropertyBinding s_BlendShapeBinding;

MemberList<SkinnedMeshRenderer>& SkinnedMeshRenderer::GetVisibleSkinnedMeshList() { return *s_VisibleSkinnedMeshList; }

static FilledSlots s_Slots;

void SkinnedMeshRenderer::InitializeClass() {
    s_VisibleSkinnedMeshList.emplace();
    RegisterFormerFieldName(kClassName, "m_LodMesh", "m_Mesh");
    RegisterFormerFieldName(kClassName, "m_Animation", "m_DisableAnimationWhenOffscreen");
    RegisterIAnimationBinding(BindKind::BlendShapeWeight, &s_BlendShapeBinding);
    s_Slots.Fill(gPlayerLoopCallbacks.updateSkinnedMeshes, [] { UpdateAllSkinnedMeshes(Stage::BeforeRendering); });
}

void SkinnedMeshRenderer::CleanupClass() {
    s_Slots.Clear();
    RegisterIAnimationBinding(BindKind::BlendShapeWeight, nullptr);
    s_VisibleSkinnedMeshList.reset();
}

template <class Kind> void SkinnedMeshRenderer::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Quality, "m_Quality", kBasicField);
    transfer.Transfer(m_UpdateWhenOffscreen, "m_UpdateWhenOffscreen", kBasicField);
    transfer.Align();
    transfer.Transfer(m_Mesh, "m_Mesh");
    transfer.Transfer(m_Bones, "m_Bones", kHiddenField);
    transfer.Align();
    transfer.Transfer(m_BlendShapeWeights, "m_BlendShapeWeights");
    transfer.Transfer(m_RootBone, "m_RootBone");
    transfer.Transfer(m_AABB, "m_AABB");
    transfer.Transfer(m_DirtyAABB, "m_DirtyAABB", kHiddenField);
    transfer.Align();
}
IMPLEMENT_TRANSFER(SkinnedMeshRenderer)

// ---- Life

void SkinnedMeshRenderer::ResetToDefaults() {
    Super::ResetToDefaults();
    m_AABB = {};
    m_Quality = 0;
    m_UpdateWhenOffscreen = false;
}

void SkinnedMeshRenderer::AwakeAfterLoad(AwakeMode mode) {
    if (!m_GPUSkinning && HasGfxDevice()) m_GPUSkinning = GetGfxDevice().CreateGPUSkinningInfo();
    Super::AwakeAfterLoad(mode);
    UpdateCachedMesh();
    UpdateVisibleQueue(IsActive());
    TransformChanged(kPositionChanged | kRotationChanged | kScaleChanged | kParentChanged);
    m_BlendShapeWeights.resize(size_t(GetBlendShapeCount()));
}

void SkinnedMeshRenderer::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    OnBecameInvisible(); // an inactive game object delivers no messages
    m_AnimatorBones.ReleaseAnimatorBinding();
}

void SkinnedMeshRenderer::ReleaseMainThreadResources() {
    DeleteSkinBuffer();
    if (m_GPUSkinning) GetGfxDevice().DeleteGPUSkinningInfo(std::exchange(m_GPUSkinning, nullptr));
    m_VisibleNode.Leave();
    OnDidModifyMeshDelete(m_CachedMesh);
    Super::ReleaseMainThreadResources();
}

// ---- Mesh, bones and settings

Mesh* SkinnedMeshRenderer::GetMesh() const { return m_Mesh; }

void SkinnedMeshRenderer::SetMesh(Mesh* mesh) {
    if (m_MeasuredAABB && mesh != m_CachedMesh) m_DirtyAABB = true;
    m_Mesh = mesh;
    UpdateCachedMesh();
}

void SkinnedMeshRenderer::UpdateCachedMesh() {
    Mesh* mesh = GetMesh();
    if (mesh != m_CachedMesh) {
        m_CachedMesh = mesh;
        m_MeshUserNode.Leave();
        if (mesh) mesh->AddObjectUser(m_MeshUserNode);
        OnDidModifyMesh();
    }
    m_AnimatorBones.ReleaseAnimatorBinding();
}

void SkinnedMeshRenderer::OnDidModifyMesh() {
    m_MeshChanged = true;
    TransformChanged(); // the world matrix depends on whether the mesh has a skin
}

void SkinnedMeshRenderer::OnDidModifyMeshDelete(Mesh*) {
    m_CachedMesh = nullptr;
    m_MeshUserNode.Leave();
    m_AnimatorBones.ReleaseAnimatorBinding();
}

void SkinnedMeshRenderer::SetBones(std::span<const PPtr<Transform>> bones) {
    m_Bones.assign(bones.begin(), bones.end());
    if (!bones.empty()) m_AnimatorBones.ReleaseAnimatorBinding();
    TransformChanged();
}

void SkinnedMeshRenderer::SetRootBone(Transform* root) {
    m_RootBone = root;
    m_ForceSkin = true;
    TransformChanged();
    SetPendingSceneUpdate(IsActive());
}

Transform& SkinnedMeshRenderer::GetActualRootBone() const {
    Transform* root = m_RootBone;
    return root ? *root : GetTransformForRendering();
}

void SkinnedMeshRenderer::SetQuality(int quality) {
    m_Quality = quality;
    TransformChanged();
}

int SkinnedMeshRenderer::GetBonesPerVertex() const {
    return m_Quality ? m_Quality : GetQualitySettings().GetCurrent().blendWeights;
}

void SkinnedMeshRenderer::SetUpdateWhenOffscreen(bool update) {
    m_UpdateWhenOffscreen = update;
    TransformChanged();
    SetPendingSceneUpdate(IsActive());
}

void SkinnedMeshRenderer::SetCloth(Ulmar::SkinnedCloth* cloth) {
    m_Cloth = cloth;
    m_MeshChanged = true;
}

// ---- Blend-shape weights

int SkinnedMeshRenderer::GetBlendShapeCount() const { return m_CachedMesh ? m_CachedMesh->GetBlendShapeCount() : 0; }

float SkinnedMeshRenderer::GetBlendShapeWeight(int index) const {
    const bool exists = size_t(index) < m_BlendShapeWeights.size() && index < GetBlendShapeCount();
    return exists ? m_BlendShapeWeights[size_t(index)] : 0;
}

void SkinnedMeshRenderer::SetBlendShapeWeight(int index, float weight) {
    const size_t channelCount = size_t(GetBlendShapeCount());
    if (size_t(index) >= channelCount)
        return ReportError("Array index (%d) is out of bounds (size=%d)", index, int(m_BlendShapeWeights.size()));
    if (size_t(index) >= m_BlendShapeWeights.size()) m_BlendShapeWeights.resize(channelCount);
    m_BlendShapeWeights[size_t(index)] = weight;
}

int SkinnedMeshRenderer::FindBlendShape(uint32_t nameHash) const {
    return m_CachedMesh ? m_CachedMesh->GetBlendShapeData().GetChannelIndex(nameHash) : -1;
}

void SkinnedMeshRenderer::AnimateBlendShape(uint32_t nameHash, float weight) {
    const int index = FindBlendShape(nameHash);
    if (index >= 0) SetBlendShapeWeight(index, weight);
}

int SkinnedMeshRenderer::CountActiveBlendShapes() const {
    int count = std::min(GetBlendShapeCount(), int(m_BlendShapeWeights.size()));
    while (count && !(m_BlendShapeWeights[size_t(count - 1)] > kNegligibleBlendShapeWeight)) --count;
    return count;
}

// ---- Visibility and drawing

void SkinnedMeshRenderer::UpdateVisibleQueue(bool isActive) {
    if (!m_Visible || !IsEnabled() || !isActive)
        m_VisibleNode.Leave();
    else if (!m_VisibleNode.IsInList())
        GetVisibleSkinnedMeshList().Add(m_VisibleNode);
}

void SkinnedMeshRenderer::OnBecameVisible() {
    m_Visible = m_ForceSkin = true;
    if (FollowsBones()) transformDirty = true;
    UpdateVisibleQueue(IsActive());
}

void SkinnedMeshRenderer::OnBecameInvisible() {
    m_Visible = false;
    UpdateVisibleQueue(IsActive());
}

void SkinnedMeshRenderer::UpdateRenderer() {
    // Bones move without a message to this game object, so it asks to be called again in every frame.
    if (IsEnabled() && IsActive() && FollowsBones()) {
        SetPendingSceneUpdate(true);
        TransformChanged(kPositionChanged | kRotationChanged | kScaleChanged);
    }
    UpdateVisibleQueue(IsActive());
    Super::UpdateRenderer();
}

void SkinnedMeshRenderer::Render(int subsetIndex, const VertexChannelBindings& channels) {
    if (!m_CachedMesh) return;
    if (!m_CachedMesh->HasSkin() && !GetBlendShapeCount())
        return ReportErrorAbout(GetInstanceID(),
                                "SkinnedMeshRenderer requires a mesh with skinning or blendshape information.");

    const uint32_t channelMask = channels.GetSourceMask();
    const bool lacksColors = channelMask & kColorChannel & ~m_MeshChannelMask;
    if (m_ForceSkin || m_MeshChanged || lacksColors || !m_SkinBuffer || m_SkinBuffer->IsVertexBufferLost())
        if (!SkinNow(channelMask)) return;
    SendCustomPropertiesToDevice();
    DrawMeshSubsetWithBuffer(*m_SkinBuffer, *m_CachedMesh, channels, subsetIndex);
}
