#include "Runtime/Kinetra/Humans/HumanTraits.h"
#include <cassert>

namespace kinetra {

static constexpr const char* kFingerNames[kFingerCount] = {"Thumb", "Index", "Middle", "Ring", "Little"};
static constexpr const char* kPhalanxNames[kPhalanxCount] = {"Proximal", "Intermediate", "Distal"};
static constexpr const char* kFingerDoFNames[kFingerDoFCount] = {"1 Stretched", "Spread", "2 Stretched", "3 Stretched"};

static constexpr const char* kBoneNames[HumanBoneCount] = {
    "Hips",          "LeftUpperLeg", "RightUpperLeg", "LeftLowerLeg", "RightLowerLeg", "LeftFoot",
    "RightFoot",     "Spine",        "Chest",         "Neck",         "Head",          "LeftShoulder",
    "RightShoulder", "LeftUpperArm", "RightUpperArm", "LeftLowerArm", "RightLowerArm", "LeftHand",
    "RightHand",     "LeftToes",     "RightToes",     "LeftEye",      "RightEye",      "Jaw"};

static constexpr const char* kDoFNames[HumanDoFCount] = {"Spine Front-Back",
                                                         "Spine Left-Right",
                                                         "Spine Twist Left-Right",
                                                         "Chest Front-Back",
                                                         "Chest Left-Right",
                                                         "Chest Twist Left-Right",
                                                         "Neck Nod Down-Up",
                                                         "Neck Tilt Left-Right",
                                                         "Neck Turn Left-Right",
                                                         "Head Nod Down-Up",
                                                         "Head Tilt Left-Right",
                                                         "Head Turn Left-Right",
                                                         "Left Eye Down-Up",
                                                         "Left Eye In-Out",
                                                         "Right Eye Down-Up",
                                                         "Right Eye In-Out",
                                                         "Jaw Close",
                                                         "Jaw Left-Right",
                                                         "Left Upper Leg Front-Back",
                                                         "Left Upper Leg In-Out",
                                                         "Left Upper Leg Twist In-Out",
                                                         "Left Lower Leg Stretch",
                                                         "Left Lower Leg Twist In-Out",
                                                         "Left Foot Up-Down",
                                                         "Left Foot Twist In-Out",
                                                         "Left Toes Up-Down",
                                                         "Right Upper Leg Front-Back",
                                                         "Right Upper Leg In-Out",
                                                         "Right Upper Leg Twist In-Out",
                                                         "Right Lower Leg Stretch",
                                                         "Right Lower Leg Twist In-Out",
                                                         "Right Foot Up-Down",
                                                         "Right Foot Twist In-Out",
                                                         "Right Toes Up-Down",
                                                         "Left Shoulder Down-Up",
                                                         "Left Shoulder Front-Back",
                                                         "Left Arm Down-Up",
                                                         "Left Arm Front-Back",
                                                         "Left Arm Twist In-Out",
                                                         "Left Forearm Stretch",
                                                         "Left Forearm Twist In-Out",
                                                         "Left Hand Down-Up",
                                                         "Left Hand In-Out",
                                                         "Right Shoulder Down-Up",
                                                         "Right Shoulder Front-Back",
                                                         "Right Arm Down-Up",
                                                         "Right Arm Front-Back",
                                                         "Right Arm Twist In-Out",
                                                         "Right Forearm Stretch",
                                                         "Right Forearm Twist In-Out",
                                                         "Right Hand Down-Up",
                                                         "Right Hand In-Out"};

const BoneMuscles HumanBoneMuscles[HumanBoneCount] = {
    {kNoMuscle, kNoMuscle, kNoMuscle},                                        // Hips
    {kLeftUpperLegTwistInOut, kLeftUpperLegInOut, kLeftUpperLegFrontBack},    // LeftUpperLeg
    {kRightUpperLegTwistInOut, kRightUpperLegInOut, kRightUpperLegFrontBack}, // RightUpperLeg
    {kLeftLowerLegTwistInOut, kNoMuscle, kLeftLowerLegStretch},               // LeftLowerLeg
    {kRightLowerLegTwistInOut, kNoMuscle, kRightLowerLegStretch},             // RightLowerLeg
    {kNoMuscle, kLeftFootTwistInOut, kLeftFootUpDown},                        // LeftFoot
    {kNoMuscle, kRightFootTwistInOut, kRightFootUpDown},                      // RightFoot
    {kSpineTwistLeftRight, kSpineLeftRight, kSpineFrontBack},                 // Spine
    {kChestTwistLeftRight, kChestLeftRight, kChestFrontBack},                 // Chest
    {kNeckTurnLeftRight, kNeckTiltLeftRight, kNeckNodDownUp},                 // Neck
    {kHeadTurnLeftRight, kHeadTiltLeftRight, kHeadNodDownUp},                 // Head
    {kNoMuscle, kLeftShoulderFrontBack, kLeftShoulderDownUp},                 // LeftShoulder
    {kNoMuscle, kRightShoulderFrontBack, kRightShoulderDownUp},               // RightShoulder
    {kLeftArmTwistInOut, kLeftArmFrontBack, kLeftArmDownUp},                  // LeftUpperArm
    {kRightArmTwistInOut, kRightArmFrontBack, kRightArmDownUp},               // RightUpperArm
    {kLeftForearmTwistInOut, kNoMuscle, kLeftForearmStretch},                 // LeftLowerArm
    {kRightForearmTwistInOut, kNoMuscle, kRightForearmStretch},               // RightLowerArm
    {kNoMuscle, kLeftHandInOut, kLeftHandDownUp},                             // LeftHand
    {kNoMuscle, kRightHandInOut, kRightHandDownUp},                           // RightHand
    {kNoMuscle, kNoMuscle, kLeftToesUpDown},                                  // LeftToes
    {kNoMuscle, kNoMuscle, kRightToesUpDown},                                 // RightToes
    {kNoMuscle, kLeftEyeInOut, kLeftEyeDownUp},                               // LeftEye
    {kNoMuscle, kRightEyeInOut, kRightEyeDownUp},                             // RightEye
    {kNoMuscle, kJawLeftRight, kJawClose},                                    // Jaw
};

bool IsRequiredBone(int bone) {
    return bone < kLeftToes && bone != kChest && bone != kNeck && bone != kLeftShoulder && bone != kRightShoulder;
}

template <int count> static const char* NameAt(const char* const (&names)[count], int index) {
    assert(index >= 0 && index < count);
    return names[index];
}

const char* HumanBoneName(int bone) { return NameAt(kBoneNames, bone); }
const char* HumanDoFName(int muscle) { return NameAt(kDoFNames, muscle); }
const char* GetFingerName(int finger) { return NameAt(kFingerNames, finger); }
const char* GetPhalanxName(int phalanx) { return NameAt(kPhalanxNames, phalanx); }
const char* GetFingerDoFName(int muscle) { return NameAt(kFingerDoFNames, muscle); }

} // namespace kinetra
