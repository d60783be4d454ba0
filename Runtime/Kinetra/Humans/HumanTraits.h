#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

// The human body as every humanoid shares it: its bones, muscles, fingers and IK goals. Stored avatars, clips and masks
// rely on these orders.
namespace kinetra {

enum HumanBone : int {
    kHips,
    kLeftUpperLeg,
    kRightUpperLeg,
    kLeftLowerLeg,
    kRightLowerLeg,
    kLeftFoot,
    kRightFoot,
    kSpine,
    kChest,
    kNeck,
    kHead,
    kLeftShoulder,
    kRightShoulder,
    kLeftUpperArm,
    kRightUpperArm,
    kLeftLowerArm,
    kRightLowerArm,
    kLeftHand,
    kRightHand,
    kLeftToes,
    kRightToes,
    kLeftEye,
    kRightEye,
    kJaw,
    HumanBoneCount
};

/// A muscle, or degree of freedom. Its name says what -1 and +1 mean.
enum HumanDoF : int {
    kNoMuscle = -1,
    kSpineFrontBack,
    kSpineLeftRight,
    kSpineTwistLeftRight,
    kChestFrontBack,
    kChestLeftRight,
    kChestTwistLeftRight,
    kNeckNodDownUp,
    kNeckTiltLeftRight,
    kNeckTurnLeftRight,
    kHeadNodDownUp,
    kHeadTiltLeftRight,
    kHeadTurnLeftRight,
    kLeftEyeDownUp,
    kLeftEyeInOut,
    kRightEyeDownUp,
    kRightEyeInOut,
    kJawClose,
    kJawLeftRight,
    kLeftUpperLegFrontBack,
    kLeftUpperLegInOut,
    kLeftUpperLegTwistInOut,
    kLeftLowerLegStretch,
    kLeftLowerLegTwistInOut,
    kLeftFootUpDown,
    kLeftFootTwistInOut,
    kLeftToesUpDown,
    kRightUpperLegFrontBack,
    kRightUpperLegInOut,
    kRightUpperLegTwistInOut,
    kRightLowerLegStretch,
    kRightLowerLegTwistInOut,
    kRightFootUpDown,
    kRightFootTwistInOut,
    kRightToesUpDown,
    kLeftShoulderDownUp,
    kLeftShoulderFrontBack,
    kLeftArmDownUp,
    kLeftArmFrontBack,
    kLeftArmTwistInOut,
    kLeftForearmStretch,
    kLeftForearmTwistInOut,
    kLeftHandDownUp,
    kLeftHandInOut,
    kRightShoulderDownUp,
    kRightShoulderFrontBack,
    kRightArmDownUp,
    kRightArmFrontBack,
    kRightArmTwistInOut,
    kRightForearmStretch,
    kRightForearmTwistInOut,
    kRightHandDownUp,
    kRightHandInOut,
    HumanDoFCount
};

inline constexpr int kLegDoFCount = kRightUpperLegFrontBack - kLeftUpperLegFrontBack;
inline constexpr int kArmDoFCount = kRightShoulderDownUp - kLeftShoulderDownUp;

enum HumanGoalIndex : int { kLeftFootGoal, kRightFootGoal, kLeftHandGoal, kRightHandGoal };
inline constexpr int HumanGoalCount = 4;
constexpr bool IsFootGoal(int goal) { return goal <= kRightFootGoal; }
constexpr int OppositeGoal(int goal) { return goal ^ 1; }

/// The limb that reaches for a goal.
struct GoalChain {
    HumanBone top, mid, end;
};
inline constexpr GoalChain HumanGoalChains[HumanGoalCount] = {{kLeftUpperLeg, kLeftLowerLeg, kLeftFoot},
                                                              {kRightUpperLeg, kRightLowerLeg, kRightFoot},
                                                              {kLeftUpperArm, kLeftLowerArm, kLeftHand},
                                                              {kRightUpperArm, kRightLowerArm, kRightHand}};

/// The muscles that turn a bone about the X (twist), Y and Z axis of its joint frame.
struct BoneMuscles {
    HumanDoF x, y, z;
};
extern const BoneMuscles HumanBoneMuscles[HumanBoneCount];

bool IsRequiredBone(int bone); // false for chest, neck, shoulders, toes, eyes and jaw

inline constexpr int kFingerCount = 5;
inline constexpr int kPhalanxCount = 3;
enum FingerDoF : int { kProximalStretched, kFingerSpread, kIntermediateStretched, kDistalStretched };
inline constexpr int kFingerDoFCount = 4;
inline constexpr int kHandBoneCount = kFingerCount * kPhalanxCount;  // ordered by finger, then by phalanx
inline constexpr int kHandDoFCount = kFingerCount * kFingerDoFCount; // ordered by finger, then as FingerDoF

const char* HumanBoneName(int bone);
const char* HumanDoFName(int muscle);
const char* GetFingerName(int finger);
const char* GetPhalanxName(int phalanx);
const char* GetFingerDoFName(int muscle);

/// A table of indices that are all -1, which stands for none.
template <size_t count> constexpr std::array<int32_t, count> NoIndices() {
    std::array<int32_t, count> indices;
    indices.fill(-1);
    return indices;
}

} // namespace kinetra
