#include "Runtime/Animator/KinetraAnimation.h"
#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/Assets/Avatar.h"
#include "Runtime/Animator/Bindings/KinetraConversion.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/Math/MatrixArrays.h"
#include "Runtime/Modules/IAnimation.h"
#include "Runtime/Modules/ModuleInterfaces.h"

using namespace kinetra;

namespace {
Matrix4x4f ToMatrix(const xform& x) {
    Matrix4x4f matrix;
    matrix.SetTRS(ToVector3(x.t), ToUnitQuaternion(x.q), ToVector3(x.s));
    return matrix;
}

void FillBoneMatrices(const SkeletonPose& pose, std::span<const uint16_t> boneIndices, Matrix4x4f* matrices) {
    for (uint16_t node : boneIndices) *matrices++ = ToMatrix(pose.m_X[node]);
}

void* CalculateSkinMatrices(void* skinMatricesJobData) {
    const auto& job = *static_cast<SkinMatricesJobData*>(skinMatricesJobData);
    const size_t count = size_t(job.boneCount);
    FillBoneMatrices(*job.pose, {job.boneIndices, count}, job.output);
    MultiplyMatrixArrayWithBase(job.baseMatrix, job.output, job.bindPoses, job.output, count);
    return nullptr;
}

class KinetraAnimation final : public IAnimation {
    const SkeletonPose* GetGlobalSpaceSkeletonPose(Component& animator) override {
        return static_cast<Animator&>(animator).GetSkeletonPoseOutput();
    }

    /// Needed as a script may move the animator after its update, or while it is disabled.
    Matrix4x4f GetMoveSincePose(Component& component) override {
        auto& animator = static_cast<Animator&>(component);
        const Matrix4x4f now = ToMatrix(GetWorldXForm(*animator.GetGameObject()->GetTransform()));
        const Matrix4x4f then = ToMatrix(animator.GetSkeletonPoseOutput()->m_X[0]);
        Matrix4x4f fromThen;
        if (now == then || !Matrix4x4f::InvertAffine(then, fromThen)) return {};
        return now * fromThen;
    }

    bool CalculateBoneWorldMatrices(Component& component, std::span<const uint16_t> boneIndices,
                                    Matrix4x4f* matrices) override {
        auto& animator = static_cast<Animator&>(component);
        if (const SkeletonPose* pose = animator.GetSkeletonPoseOutput()) {
            const Matrix4x4f move = GetMoveSincePose(animator);
            FillBoneMatrices(*pose, boneIndices, matrices);
            for (Matrix4x4f& bone : std::span(matrices, boneIndices.size())) bone = move * bone;
            return true;
        }

        const AvatarConstant* avatar = animator.GetAvatarConstant();
        if (!avatar && animator.GetAvatar()) avatar = animator.GetAvatar()->GetAsset();
        if (!avatar || NodeCount(avatar->m_AvatarSkeleton.Get()) == 0) return false;
        memory::KinetraAllocator allocator(MemLabel::TempAlloc);
        SkeletonPose* pose = CreateSkeletonPose(*avatar->m_AvatarSkeleton, allocator);
        if (!pose) return false;
        if (avatar->m_DefaultPose) SkeletonPoseCopy(*avatar->m_DefaultPose, *pose);
        pose->m_X[0] = GetWorldXForm(*animator.GetGameObject()->GetTransform());
        SkeletonPoseComputeGlobal(*avatar->m_AvatarSkeleton, *pose, *pose);
        FillBoneMatrices(*pose, boneIndices, matrices);
        DestroySkeletonPose(pose, allocator);
        return true;
    }

    SkinMatricesJob GetSkinMatricesJob() override { return CalculateSkinMatrices; }

    bool GetBoneSkeletonIndices(Component& component, std::span<const uint32_t> bonePathHashes,
                                uint16_t* boneIndices) override {
        auto& animator = static_cast<Animator&>(component);
        const AvatarConstant* avatar = animator.HasTransformHierarchy() ? nullptr : animator.GetAvatarConstant();
        if (!avatar || !avatar->m_AvatarSkeleton) return false;
        for (uint32_t path : bonePathHashes) {
            const int32_t node = SkeletonFindNode(avatar->m_AvatarSkeleton.Get(), path);
            *boneIndices++ = uint16_t(node);
            if (node >= 0) continue;
            const Avatar& asset = *animator.GetAvatar();
            ReportErrorAbout(asset.GetInstanceID(),
                             "The input bones do not match the skeleton of the Avatar(%s).\n"
                             "Please check if the Avatar is generated in optimized mode, or if the Avatar is valid for "
                             "the attached SkinnedMeshRenderer.",
                             asset.GetName());
            return false;
        }
        return true;
    }
};

KinetraAnimation s_Module;
} // namespace

void RegisterKinetraAnimation() { SetIAnimation(&s_Module); }
void UnregisterKinetraAnimation() { SetIAnimation(nullptr); }
