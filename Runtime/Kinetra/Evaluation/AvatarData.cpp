#include "Runtime/Kinetra/Evaluation/AvatarData.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include "Runtime/Kinetra/Humans/PoseFromSkeleton.h"

namespace kinetra {

AvatarInput* CreateAvatarInput(const AvatarConstant&, Allocator& allocator) { return New<AvatarInput>(allocator); }

void DestroyAvatarInput(AvatarInput* input, Allocator& allocator) {
    if (!input) return;
    DeallocateBlob(input->gotoStates, allocator);
    DeallocateBlob(input, allocator);
}

AvatarMemory* CreateAvatarMemory(const AvatarConstant&, Allocator& allocator) { return New<AvatarMemory>(allocator); }

AvatarWorkspace* CreateAvatarWorkspace(const AvatarConstant& avatar, Allocator& allocator) {
    auto* workspace = New<AvatarWorkspace>(allocator);
    if (!workspace) return nullptr;
    PartMaker make(allocator);
    const auto makePose = [&](const Skeleton& skeleton) { return make.Part(CreateSkeletonPose(skeleton, allocator)); };
    if (avatar.HasHuman()) {
        if (!avatar.m_AvatarSkeleton) return workspace;
        const Skeleton& skeleton = *avatar.m_Human->m_Skeleton;
        workspace->humanSkeletonPose = makePose(skeleton);
        workspace->humanSkeletonGlobalPose = makePose(skeleton);
        workspace->humanSkeletonScratchPose = makePose(skeleton);
        workspace->humanPoseScratch = make.One<HumanPose>();
        workspace->humanRestPose = make.One<HumanPose>();
        if (!make.HasFailed())
            HumanGetRestPose(*avatar.m_Human, *workspace->humanSkeletonGlobalPose, *workspace->humanRestPose);
    } else if (avatar.HasRootMotionBone() && avatar.m_RootMotionSkeleton) {
        workspace->rootMotionSkeletonPose = makePose(*avatar.m_RootMotionSkeleton);
        workspace->rootMotionSkeletonGlobalPose = makePose(*avatar.m_RootMotionSkeleton);
    }
    return make.Finish(workspace, DestroyAvatarWorkspace);
}

void DestroyAvatarWorkspace(AvatarWorkspace* workspace, Allocator& allocator) {
    if (!workspace) return;
    DestroySkeletonPose(workspace->humanSkeletonPose, allocator);
    DestroySkeletonPose(workspace->humanSkeletonGlobalPose, allocator);
    DestroySkeletonPose(workspace->humanSkeletonScratchPose, allocator);
    DestroySkeletonPose(workspace->rootMotionSkeletonPose, allocator);
    DestroySkeletonPose(workspace->rootMotionSkeletonGlobalPose, allocator);
    DeallocateBlob(workspace->humanPoseScratch, allocator);
    DeallocateBlob(workspace->humanRestPose, allocator);
    DeallocateBlob(workspace, allocator);
}

AvatarOutput* CreateAvatarOutput(const AvatarConstant& avatar, bool hasTransformHierarchy, Allocator& allocator) {
    auto* output = New<AvatarOutput>(allocator);
    if (!output) return nullptr;
    PartMaker make(allocator);
    if (NodeCount(avatar.m_AvatarSkeleton.Get()) > 0 && (avatar.m_Human || !hasTransformHierarchy))
        output->skeletonPose = make.Part(CreateSkeletonPose(*avatar.m_AvatarSkeleton, allocator));
    if (avatar.m_Human || avatar.HasRootMotionBone()) output->motionOutput = make.One<MotionOutput>();
    if (avatar.m_Human) {
        output->humanPoseBase = make.One<HumanPose>();
        output->humanPose = make.One<HumanPose>();
    }
    return make.Finish(output, DestroyAvatarOutput);
}

void DestroyAvatarOutput(AvatarOutput* output, Allocator& allocator) {
    if (!output) return;
    DestroyValueArray(output->dynamicValues, allocator);
    DestroySkeletonPose(output->skeletonPose, allocator);
    DeallocateBlob(output->motionOutput, allocator);
    DeallocateBlob(output->humanPose, allocator);
    DeallocateBlob(output->humanPoseBase, allocator);
    DeallocateBlob(output, allocator);
}

} // namespace kinetra
