#pragma once
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/MeshRenderers/AnimatorBones.h"

class GPUSkinningInfo;
class Mesh;
struct SkinningJobInfo;
class VBO;
namespace Ulmar {
class SkinnedCloth;
}

/// Draws a mesh that bones and blend shapes deform. The bones are transforms; without any, they are nodes of the
/// animator above it. Vertices are skinned into a vertex buffer of its own, in the space of the root bone without its
/// scale.
///
/// All visible renderers are skinned together once a frame, on the job threads or on the GPU. One that is drawn before
/// that, because it has just become visible or its mesh changed, is skinned on its own.
class SkinnedMeshRenderer : public Renderer {
    ENGINE_CLASS(SkinnedMeshRenderer, Renderer, 137)
public:
    SkinnedMeshRenderer() : Renderer(kRendererSkinnedMesh) {}
    static void InitializeClass();
    static void CleanupClass();

    Mesh* GetMesh() const;
    void SetMesh(Mesh* mesh);
    std::span<const PPtr<Transform>> GetBones() const { return m_Bones; }
    void SetBones(std::span<const PPtr<Transform>> bones); // one for each bind pose
    void SetRootBone(Transform* root);
    Transform& GetActualRootBone() const; // the renderer's own transform if no root is set

    /// Bones per vertex: 1, 2 or 4, or 0 for the number of the quality level. With other numbers nothing is skinned.
    int GetQuality() const { return m_Quality; }
    void SetQuality(int quality);

    /// Bounds in the root bone's space. Unless they are set, they hold each mesh in the pose in which it came.
    AABB GetLocalAABB();
    void SetLocalAABB(const AABB& bounds);
    void SetUpdateWhenOffscreen(bool update); // the bounds follow the bones in every frame

    /// `index` is the mesh's blend-shape channel. Weights are relative to the full weights of its frames.
    float GetBlendShapeWeight(int index) const;
    void SetBlendShapeWeight(int index, float weight);
    int FindBlendShape(uint32_t nameHash) const;             // -1 if the present mesh has none of that name
    void AnimateBlendShape(uint32_t nameHash, float weight); // does nothing if the present mesh has none of that name

    // ---- The skinning of a frame

    enum class Stage {
        BeforeCloth,    // renderers with a cloth, into memory that the cloth then changes
        BeforeRendering // all other renderers
    };
    using Renderers = Vector<SkinnedMeshRenderer*, MemLabel::Skinning>;
    static void UpdateAllSkinnedMeshes(Stage stage, Renderers* skinned = nullptr);
    /// Call it after the cloths have overwritten the skinned vertices.
    static void UploadCPUSkinnedVertices(std::span<SkinnedMeshRenderer* const> skinned);
    Ulmar::SkinnedCloth* GetCloth() const { return m_Cloth; }
    void SetCloth(Ulmar::SkinnedCloth* cloth); // called by the cloth

    void Render(int subsetIndex, const VertexChannelBindings& channels) override;
    void UpdateTransformInfo() override;
    void UpdateRenderer() override;
    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override;

    void OnBecameVisible();
    void OnBecameInvisible();
    void OnDidModifyMesh();
    void OnDidModifyMeshDelete(Mesh*);

private:
    /// The destination of the skinned vertices.
    enum class Target { Cloth, CPUBuffer, AnyBuffer };
    static MemberList<SkinnedMeshRenderer>& GetVisibleSkinnedMeshList();

    void UpdateCachedMesh();
    void UpdateVisibleQueue(bool isActive);
    bool FollowsBones() const { return m_UpdateWhenOffscreen || m_RootBone.GetInstanceID(); }
    int GetBonesPerVertex() const;
    int GetBlendShapeCount() const;
    int CountActiveBlendShapes() const;

    // Bones and bounds: SkinnedMeshBounds.cpp
    bool GetBoneWorldMatrices(std::span<Matrix4x4f> matrices);
    bool ComputeBoundsFromBones(const Matrix4x4f& worldToSpace, AABB& bounds);
    void UpdateDirtyAABB();

    // Skinning: SkinnedMeshSkinning.cpp
    bool SkinNow(uint32_t channelMask);
    bool PrepareSkinning(uint32_t channelMask, Target target, SkinningJobInfo& job, SkinMatricesJobData* boneJob);
    bool ChooseDeformation(Target target, SkinningJobInfo& job);
    bool PrepareVertices(uint32_t channelMask, bool forGPU);
    bool FillSkinJob(Target target, SkinningJobInfo& job, SkinMatricesJobData* boneJob);
    void PrepareGPUSkinning(SkinningJobInfo& job);
    bool ComputeSkinMatrices(Target target, SkinningJobInfo& job, SkinMatricesJobData* boneJob);
    bool PrepareSkinBuffer(bool forGPU);
    void DeleteSkinBuffer();
    void SubmitSkinJob(SkinningJobInfo& job, bool isLastOnGPU, uint32_t fence, Target target);
    void PassVerticesToCloth(const SkinningJobInfo& job);

    PPtr<Mesh> m_Mesh{0};
    Vector<PPtr<Transform>, MemLabel::DynamicArray> m_Bones;
    PPtr<Transform> m_RootBone{0};
    Vector<float, MemLabel::Renderer> m_BlendShapeWeights;
    AABB m_AABB;
    int m_Quality = 0;
    bool m_UpdateWhenOffscreen = false;
    bool m_DirtyAABB = true;
    bool m_MeasuredAABB = false; // neither stored nor set by a script

    Mesh* m_CachedMesh = nullptr;
    AnimatorBones m_AnimatorBones;
    Ulmar::SkinnedCloth* m_Cloth = nullptr;

    VBO* m_SkinBuffer = nullptr;
    GPUSkinningInfo* m_GPUSkinning = nullptr; // null where the device can't skin
    Vector<uint8_t, MemLabel::DynamicArray> m_ClothVertices;
    uint32_t m_MeshChannelMask = 0; // channels in the skin buffer
    bool m_MeshChanged = false;     // true if the mesh has changed since the skin buffer was filled
    bool m_ForceSkin = false;       // skin again at the next draw
    bool m_Visible = false;

    MemberList<Object>::Node m_MeshUserNode{this};
    MemberList<SkinnedMeshRenderer>::Node m_VisibleNode{this};
};
