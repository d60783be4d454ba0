#pragma once
#include "Runtime/Kinetra/Humans/Human.h"

namespace kinetra {

/// A character's rig: its whole skeleton, and either a human or a bone that carries root motion, or neither.
/// The index arrays map between the skeletons by node ID; -1 is no node.
struct AvatarConstant {
    static constexpr const char* kTypeName = "AvatarConstant";
    OffsetPtr<Skeleton> m_AvatarSkeleton;
    OffsetPtr<SkeletonPose> m_AvatarSkeletonPose; // the rest pose, local
    OffsetPtr<SkeletonPose> m_DefaultPose;
    BlobArray<uint32_t> m_SkeletonNameIDArray;    // how exposed transforms find their nodes
    OffsetPtr<Human> m_Human;                     // a generic avatar has none, or an empty one once it has been stored
    BlobArray<int32_t> m_HumanSkeletonIndexArray; // for each human node, the avatar's
    BlobArray<int32_t> m_HumanSkeletonReverseIndexArray; // for each avatar node, the human's
    int32_t m_RootMotionBoneIndex = -1;
    xform m_RootMotionBoneX;
    OffsetPtr<Skeleton> m_RootMotionSkeleton; // the chain from the root down to that bone
    OffsetPtr<SkeletonPose> m_RootMotionSkeletonPose;
    BlobArray<int32_t> m_RootMotionSkeletonIndexArray; // for each of its nodes, the avatar's

    bool HasHuman() const { return m_Human && NodeCount(m_Human->m_Skeleton.Get()) > 0; }
    bool HasRootMotionBone() const { return m_RootMotionBoneIndex != -1; }
    bool HasRootMotion() const { return HasHuman() || HasRootMotionBone(); }
    float MotionScale() const { return HasHuman() ? m_Human->m_Scale : 1; } // the unit of MotionOutput's translations

    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(3);
        t.Transfer(m_AvatarSkeleton, "m_AvatarSkeleton");
        t.Transfer(m_AvatarSkeletonPose, "m_AvatarSkeletonPose");
        t.Transfer(m_DefaultPose, "m_DefaultPose");
        t.Transfer(m_SkeletonNameIDArray, "m_SkeletonNameIDArray");
        t.Transfer(m_Human, "m_Human");
        t.Transfer(m_HumanSkeletonIndexArray, "m_HumanSkeletonIndexArray");
        t.Transfer(m_HumanSkeletonReverseIndexArray, "m_HumanSkeletonReverseIndexArray");
        t.Transfer(m_RootMotionBoneIndex, "m_RootMotionBoneIndex");
        t.Transfer(m_RootMotionBoneX, "m_RootMotionBoneX");
        t.Transfer(m_RootMotionSkeleton, "m_RootMotionSkeleton");
        t.Transfer(m_RootMotionSkeletonPose, "m_RootMotionSkeletonPose");
        t.Transfer(m_RootMotionSkeletonIndexArray, "m_RootMotionSkeletonIndexArray");
        t.Align();
    }
};

/// What a constant refers to without owning it. An animator without an avatar makes one of no parts.
struct AvatarParts {
    Skeleton* skeleton = nullptr;
    SkeletonPose* skeletonPose = nullptr;
    SkeletonPose* defaultPose = nullptr;
    Human* human = nullptr;
    Skeleton* rootMotionSkeleton = nullptr;
    int32_t rootMotionBoneIndex = -1;
    xform rootMotionBoneX = {};
};

AvatarConstant* CreateAvatarConstant(const AvatarParts& parts, Allocator& allocator);
void DestroyAvatarConstant(AvatarConstant* avatar, Allocator& allocator); // and its index arrays, but not its parts

/// Builds both human index arrays anew when either has the wrong size. It may run before FindFault. False when there is
/// no memory.
bool RepairHumanIndexArrays(AvatarConstant& avatar, Allocator& allocator);

/// What is wrong with a stored avatar, or null when it can be evaluated. In a sound one the rest pose has an xform for
/// each node, and every index is -1 or names a node.
const char* FindFault(const AvatarConstant& avatar);

void RegisterAvatarConstantRenames(); // the former field names

} // namespace kinetra

template <> inline constexpr bool kIsPlainData<kinetra::AvatarConstant> = true;
