#pragma once
#include "Runtime/Kinetra/Humans/Hand.h"

// The pose of a body in muscle space, which fits any humanoid, and the arithmetic that mixes clips and layers. The
// operations work on the body, the goals' transforms and the muscles; the IK weights and the look-at target stay.
namespace kinetra {

/// Where a foot or hand should be, in the joint frame of that bone.
struct HumanGoal {
    static constexpr const char* kTypeName = "HumanGoal";
    xform m_X;
    float m_WeightT = 0; // how far IK moves the end of the limb to the goal's position
    float m_WeightR = 0; // how far IK turns it to the goal's rotation

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_X, "m_X");
        t.Transfer(m_WeightT, "m_WeightT");
        t.Transfer(m_WeightR, "m_WeightR");
    }
};

struct HumanPose {
    static constexpr const char* kTypeName = "HumanPose";
    xform m_RootX; // the body: its centre of mass and orientation
    float4 m_LookAtPosition;
    float4 m_LookAtWeight; // x clamp, y body, z head, w eyes
    std::array<HumanGoal, HumanGoalCount> m_GoalArray;
    HandPose m_LeftHandPose;
    HandPose m_RightHandPose;
    std::array<float, HumanDoFCount> m_DoFArray{};

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_RootX, "m_RootX");
        t.Transfer(m_LookAtPosition, "m_LookAtPosition");
        t.Transfer(m_LookAtWeight, "m_LookAtWeight");
        t.Transfer(m_GoalArray, "m_GoalArray");
        t.Transfer(m_LeftHandPose, "m_LeftHandPose");
        t.Transfer(m_RightHandPose, "m_RightHandPose");
        t.Transfer(m_DoFArray, "m_DoFArray");
    }
};

/// One bit for the body, each muscle, each goal, and the fingers of each hand.
struct HumanPoseMask {
    static constexpr const char* kTypeName = "HumanPoseMask";
    static constexpr int kRootBit = 0;
    static constexpr int kFirstMuscleBit = 1;
    static constexpr int kFirstGoalBit = kFirstMuscleBit + HumanDoFCount;
    static constexpr int kLeftFingersBit = kFirstGoalBit + HumanGoalCount;
    static constexpr int kRightFingersBit = kLeftFingersBit + 1;

    uint32_t word0 = 0, word1 = 0;

    static constexpr HumanPoseMask Full() { return {0xFFFFFFFF, 0x07FFFFFF}; }
    constexpr bool Has(int bit) const { return (bit < 32 ? word0 : word1) >> bit % 32 & 1; }
    constexpr void Set(int bit, bool isSet = true) {
        uint32_t& word = bit < 32 ? word0 : word1;
        word = (word & ~(1u << bit % 32)) | uint32_t(isSet) << bit % 32;
    }
    bool operator==(const HumanPoseMask&) const = default;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(word0, "word0");
        t.Transfer(word1, "word1");
    }
};

bool HumanPoseMaskHasLegs(HumanPoseMask mask); // whether every muscle of both legs is set

/// Multiplied onto a goal's rotation, it gives a frame that looks along +Z with +Y up.
float4 GetGoalOrientationOffset(int goal);

/// Mirrors a goal's frame, which then belongs to the opposite goal.
xform MirrorGoal(const xform& frame, int goal);

void HumanPoseClear(HumanPose& pose);
void HumanPoseCopy(HumanPose& destination, const HumanPose& source, bool keepRootAndGoals = false);
/// Copies the parts in the mask, and resets the others.
void HumanPoseMaskCopy(HumanPose& destination, const HumanPose& source, HumanPoseMask mask);

// The result may be one of the operands.
void HumanPoseAdd(HumanPose& result, const HumanPose& a, const HumanPose& b);
void HumanPoseSub(HumanPose& result, const HumanPose& a, const HumanPose& b); // ignores scales
void HumanPoseWeight(HumanPose& result, const HumanPose& a, float weight);

/// Exchanges left and right, except for the eyes.
void HumanPoseMirror(HumanPose& pose);

/// The weighted sum of the poses, one weight each. The rest pose takes the weight that is missing to 1. Without one,
/// only rotations are filled up, with the identity. The result must not be one of the poses.
void HumanPoseBlend(HumanPose& result, std::span<const HumanPose* const> poses, const float* weights,
                    const HumanPose* rest);

// Lay an override layer or an additive layer over the destination. Negative weights and NaN change nothing.
void HumanPoseBlendMasked(HumanPose& destination, const HumanPose& source, HumanPoseMask mask, float weight);
void HumanPoseAddMasked(HumanPose& destination, const HumanPose& source, HumanPoseMask mask, float weight);

} // namespace kinetra
