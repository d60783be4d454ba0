#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include "Runtime/Transfer/FormerFieldNames.h"

namespace kinetra {

static bool MapOntoAvatar(BlobArray<int32_t>& map, const Skeleton* part, const AvatarConstant& avatar,
                          Allocator& allocator) {
    if (!map.Create(allocator, NodeCount(part))) return false;
    if (part) SkeletonBuildNodeMap(map.data(), *part, avatar.m_AvatarSkeleton.Get());
    return true;
}

static bool BuildHumanIndexArrays(AvatarConstant& avatar, Allocator& allocator) {
    if (!MapOntoAvatar(avatar.m_HumanSkeletonIndexArray, avatar.m_Human->m_Skeleton.Get(), avatar, allocator) ||
        !avatar.m_HumanSkeletonReverseIndexArray.Create(allocator, NodeCount(avatar.m_AvatarSkeleton.Get())))
        return false;
    InvertNodeMap(avatar.m_HumanSkeletonReverseIndexArray, avatar.m_HumanSkeletonIndexArray);
    return true;
}

static bool HumanIndexArraysFit(const AvatarConstant& avatar) {
    return avatar.m_HumanSkeletonIndexArray.size() == avatar.m_Human->m_Skeleton->m_Count &&
           avatar.m_HumanSkeletonReverseIndexArray.size() == NodeCount(avatar.m_AvatarSkeleton.Get());
}

AvatarConstant* CreateAvatarConstant(const AvatarParts& parts, Allocator& allocator) {
    auto* avatar = New<AvatarConstant>(allocator);
    if (!avatar) return nullptr;
    avatar->m_AvatarSkeleton = parts.skeleton;
    avatar->m_AvatarSkeletonPose = parts.skeletonPose;
    avatar->m_DefaultPose = parts.defaultPose;
    avatar->m_Human = parts.human;
    avatar->m_RootMotionSkeleton = parts.rootMotionSkeleton;
    avatar->m_RootMotionBoneIndex = parts.rootMotionBoneIndex;
    avatar->m_RootMotionBoneX = parts.rootMotionBoneX;

    bool isMapped = true;
    if (parts.human)
        isMapped = BuildHumanIndexArrays(*avatar, allocator);
    else if (avatar->HasRootMotionBone())
        isMapped = MapOntoAvatar(avatar->m_RootMotionSkeletonIndexArray, parts.rootMotionSkeleton, *avatar, allocator);
    if (isMapped) return avatar;
    DestroyAvatarConstant(avatar, allocator);
    return nullptr;
}

void DestroyAvatarConstant(AvatarConstant* avatar, Allocator& allocator) {
    if (!avatar) return;
    DeallocateBlob(avatar->m_HumanSkeletonIndexArray.data(), allocator);
    DeallocateBlob(avatar->m_HumanSkeletonReverseIndexArray.data(), allocator);
    DeallocateBlob(avatar->m_RootMotionSkeletonIndexArray.data(), allocator);
    DeallocateBlob(avatar, allocator);
}

bool RepairHumanIndexArrays(AvatarConstant& avatar, Allocator& allocator) {
    return !avatar.HasHuman() || HumanIndexArraysFit(avatar) || BuildHumanIndexArrays(avatar, allocator);
}

static const char* FindHumanFault(const AvatarConstant& avatar, uint32_t nodeCount) {
    if (!AllNameOneOf(avatar.m_HumanSkeletonIndexArray, nodeCount)) return "a human node is mapped to a node it lacks";
    if (!avatar.HasHuman()) return nullptr;
    if (nodeCount == 0) return "it has a human, but no skeleton";
    if (!HumanIndexArraysFit(avatar) ||
        !AllNameOneOf(avatar.m_HumanSkeletonReverseIndexArray, avatar.m_Human->m_Skeleton->m_Count))
        return "its human is not mapped onto its skeleton";
    return FindFault(*avatar.m_Human);
}

static const char* FindRootMotionFault(const AvatarConstant& avatar, uint32_t nodeCount) {
    if (!avatar.HasRootMotionBone()) return nullptr;
    if (uint32_t(avatar.m_RootMotionBoneIndex) >= nodeCount) return "its root-motion bone is missing";
    if (avatar.HasHuman() || !avatar.m_RootMotionSkeleton) return nullptr;
    if (avatar.m_RootMotionSkeletonIndexArray.size() != avatar.m_RootMotionSkeleton->m_Count ||
        !AllNameOneOf(avatar.m_RootMotionSkeletonIndexArray, nodeCount))
        return "its root-motion skeleton is not mapped onto its skeleton";
    return FindFault(*avatar.m_RootMotionSkeleton);
}

const char* FindFault(const AvatarConstant& avatar) {
    const uint32_t nodeCount = NodeCount(avatar.m_AvatarSkeleton.Get());
    if (const char* fault = nodeCount ? FindFault(*avatar.m_AvatarSkeleton) : nullptr) return fault;
    if (NodeCount(avatar.m_AvatarSkeletonPose.Get()) != nodeCount) return "its rest pose does not fit its skeleton";
    if (avatar.m_SkeletonNameIDArray.size() > nodeCount) return "it has more names than nodes";
    if (const char* fault = FindHumanFault(avatar, nodeCount)) return fault;
    return FindRootMotionFault(avatar, nodeCount);
}

void RegisterAvatarConstantRenames() {
    RegisterFormerFieldName("AvatarConstant", "m_Skeleton", "m_AvatarSkeleton");
    RegisterFormerFieldName("AvatarConstant", "m_SkeletonPose", "m_AvatarSkeletonPose");
}

} // namespace kinetra
