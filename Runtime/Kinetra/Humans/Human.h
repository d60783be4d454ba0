#pragma once
#include "Runtime/Kinetra/Humans/Hand.h"

namespace kinetra {

/// Stored with a human, and not read by the runtime.
struct Handle {
    static constexpr const char* kTypeName = "Handle";
    xform m_X;
    uint32_t m_ParentHumanIndex = kNone;
    uint32_t m_ID = kNone;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_X, "m_X");
        t.Transfer(m_ParentHumanIndex, "m_ParentHumanIndex");
        t.Transfer(m_ID, "m_ID");
    }
};

/// Stored with a human, and not read by the runtime. Unrelated to the physics component.
struct Collider {
    static constexpr const char* kTypeName = "Collider";
    xform m_X;
    uint32_t m_Type = 1;
    uint32_t m_XMotionType = 0, m_YMotionType = 0, m_ZMotionType = 0;
    float m_MinLimitX = 0, m_MaxLimitX = 0, m_MaxLimitY = 0, m_MaxLimitZ = 0;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_X, "m_X");
        t.Transfer(m_Type, "m_Type");
        t.Transfer(m_XMotionType, "m_XMotionType");
        t.Transfer(m_YMotionType, "m_YMotionType");
        t.Transfer(m_ZMotionType, "m_ZMotionType");
        t.Transfer(m_MinLimitX, "m_MinLimitX");
        t.Transfer(m_MaxLimitX, "m_MaxLimitX");
        t.Transfer(m_MaxLimitY, "m_MaxLimitY");
        t.Transfer(m_MaxLimitZ, "m_MaxLimitZ");
    }
};

std::array<float, HumanBoneCount> DefaultHumanBoneMasses(); // shares of the body's mass, which sum to 1

/// How one character's skeleton plays the human body. Node 0 of the skeleton is the root above the hips.
struct Human {
    static constexpr const char* kTypeName = "Human";
    xform m_RootX; // the body in the reference pose
    OffsetPtr<Skeleton> m_Skeleton;
    OffsetPtr<SkeletonPose> m_SkeletonPose; // the reference pose, local
    OffsetPtr<Hand> m_LeftHand;
    OffsetPtr<Hand> m_RightHand;
    BlobArray<Handle> m_Handles;
    BlobArray<Collider> m_ColliderArray;
    std::array<int32_t, HumanBoneCount> m_HumanBoneIndex =
        NoIndices<HumanBoneCount>(); // from bones to nodes of m_Skeleton
    std::array<float, HumanBoneCount> m_HumanBoneMass = DefaultHumanBoneMasses();
    std::array<int32_t, HumanBoneCount> m_ColliderIndex = NoIndices<HumanBoneCount>();
    float m_Scale = 1; // the length that a pose's translations are measured in
    // The share of its own twist that a limb segment keeps; the rest goes to the next one down.
    float m_ArmTwist = 0.5f;
    float m_ForeArmTwist = 0.5f;
    float m_UpperLegTwist = 0.5f;
    float m_LegTwist = 0.5f;
    // The share of its length by which IK may stretch a limb.
    float m_ArmStretch = 0.05f;
    float m_LegStretch = 0.05f;
    float m_FeetSpacing = 0; // how far foot IK moves each foot outwards, in m_Scale
    bool m_HasLeftHand = false;
    bool m_HasRightHand = false;

    int32_t NodeOf(int bone) const { return m_HumanBoneIndex[bone]; }
    bool Has(int bone) const { return m_HumanBoneIndex[bone] >= 0; }

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_RootX, "m_RootX");
        t.Transfer(m_Skeleton, "m_Skeleton");
        t.Transfer(m_SkeletonPose, "m_SkeletonPose");
        t.Transfer(m_LeftHand, "m_LeftHand");
        t.Transfer(m_RightHand, "m_RightHand");
        t.Transfer(m_Handles, "m_Handles");
        t.Transfer(m_ColliderArray, "m_ColliderArray");
        t.Transfer(m_HumanBoneIndex, "m_HumanBoneIndex");
        t.Transfer(m_HumanBoneMass, "m_HumanBoneMass");
        t.Transfer(m_ColliderIndex, "m_ColliderIndex");
        t.Transfer(m_Scale, "m_Scale");
        t.Transfer(m_ArmTwist, "m_ArmTwist");
        t.Transfer(m_ForeArmTwist, "m_ForeArmTwist");
        t.Transfer(m_UpperLegTwist, "m_UpperLegTwist");
        t.Transfer(m_LegTwist, "m_LegTwist");
        t.Transfer(m_ArmStretch, "m_ArmStretch");
        t.Transfer(m_LegStretch, "m_LegStretch");
        t.Transfer(m_FeetSpacing, "m_FeetSpacing");
        t.Transfer(m_HasLeftHand, "m_HasLeftHand");
        t.Transfer(m_HasRightHand, "m_HasRightHand");
        t.Align();
    }
};

/// What is wrong with a stored human, or null. One without nodes stands for no human, and is sound.
const char* FindFault(const Human& human);

} // namespace kinetra
