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
    BlobArray<uint32_t> m_SkeletonNameIDArray;           // CRC-32 of each node's name, for exposed transforms
    OffsetPtr<Human> m_Human;                            // null or without nodes for a generic avatar
    BlobArray<int32_t> m_HumanSkeletonIndexArray;        // from human nodes to avatar nodes
    BlobArray<int32_t> m_HumanSkeletonReverseIndexArray; // from avatar nodes to human nodes
    int32_t m_RootMotionBoneIndex = -1;
    xform m_RootMotionBoneX;
    OffsetPtr<Skeleton> m_RootMotionSkeleton; // the chain from the root down to the root-motion bone
    OffsetPtr<SkeletonPose> m_RootMotionSkeletonPose;
    BlobArray<int32_t> m_RootMotionSkeletonIndexArray; // from root-motion nodes to avatar nodes

    bool HasHuman() const { return m_Human && NodeCount(m_Human->m_Skeleton.Get()) > 0; }
    bool HasRootMotionBone() const { return m_RootMotionBoneIndex != -1; }
    bool HasRootMotion() const { return HasHuman() || HasRootMotionBone(); }
    /// Metres per unit of a MotionOutput's translations.
    float MotionScale() const { return HasHuman() ? m_Human->m_Scale : 1; }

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

/// What an AvatarConstant refers to without owning it.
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
/// Frees the constant and its index arrays, but not its parts.
void DestroyAvatarConstant(AvatarConstant* avatar, Allocator& allocator);

/// Builds both human index arrays anew when either has the wrong size. It may run before FindFault. Returns false when
/// out of memory.
bool RepairHumanIndexArrays(AvatarConstant& avatar, Allocator& allocator);

/// What is wrong with a stored avatar, or null when it can be evaluated. In a sound one the rest pose has an xform for
/// each node, and every index is -1 or names a node.
const char* FindFault(const AvatarConstant& avatar);

void RegisterAvatarConstantRenames(); // for files with former field names

} // namespace kinetra

template <> inline constexpr bool kIsPlainData<kinetra::AvatarConstant> = true;
