#include "Packer/Animation/HumanJoints.h"
#include "Runtime/Kinetra/Humans/HumanPose.h"
#include <string_view>

using namespace kinetra;

namespace {

/// A joint of the trunk or of the right side. Angles are in degrees, in the direction that the muscles turn.
struct Joint {
    float4 bone, hinge; // the X and Z axis of its frame
    float4 sign;
    float4 min, max;
    float4 neutral = {};  // from the T-pose to where the muscles are 0
    bool isOfArm = false; // on the left, arms are mirrored like the hand goals, other joints like the foot goals
};

constexpr float4 kRight = kAxisX, kUp = kAxisY, kForward = kAxisZ, kLeft{-1, 0, 0, 0}, kDown{0, -1, 0, 0};
constexpr float4 kTrunkSign{1, 1, 1}, kLegSign{-1, -1, 1}, kArmSign{-1, 1, 1};

constexpr Joint kTrunk{kUp, kLeft, kTrunkSign, {-40, -40, -40}, {40, 40, 40}};
constexpr Joint kEye{kForward, kLeft, kTrunkSign, {0, -20, -10}, {0, 20, 15}};
constexpr Joint kJawJoint{kForward, kLeft, kTrunkSign, {0, -10, -10}, {0, 10, 10}, {0, 0, -10}};
constexpr Joint kHip{kDown, kRight, kLegSign, {-60, -60, -90}, {60, 60, 50}, {0, 0, -30}};
constexpr Joint kKnee{kDown, kRight, {-1, -1, -1}, {-90, 0, -80}, {90, 0, 80}, {0, 0, -80}};
constexpr Joint kAnkle{kDown, kRight, kLegSign, {0, -30, -50}, {0, 30, 50}};
constexpr Joint kToes{kForward, kRight, kLegSign, {0, 0, -50}, {0, 0, 50}};
constexpr Joint kCollar{kRight, kForward, kArmSign, {0, -15, -15}, {0, 15, 30}, {}, true};
constexpr Joint kShoulder{kRight, kForward, kArmSign, {-90, -100, -60}, {90, 100, 100}, {0, 0, -40}, true};
constexpr Joint kElbow{kRight, kUp, kArmSign, {-90, 0, -80}, {90, 0, 80}, {0, 0, -80}, true};
constexpr Joint kWrist{kRight, kForward, kArmSign, {0, -40, -80}, {0, 40, 80}, {}, true};

// How far a finger spreads depends on its place. The thumb points forwards and outwards, and folds across the palm.
constexpr Joint kKnuckle{kRight, kForward, kArmSign, {0, 0, -45}, {0, 0, 45}, {0, 0, -35}, true};
constexpr Joint kThumb{
    {0.7071068f, 0, 0.7071068f}, {-0.5f, -0.7071068f, 0.5f}, kArmSign, {0, 0, -25}, {0, 0, 25}, {0, 0, -20}, true};
constexpr float kSpreads[kFingerCount] = {-15, -15, -5, 5, 15}; // towards the little finger, so that the hand fans out

const Joint& JointOf(int bone) {
    switch (bone) {
    case kLeftUpperLeg:
    case kRightUpperLeg: return kHip;
    case kLeftLowerLeg:
    case kRightLowerLeg: return kKnee;
    case kLeftFoot:
    case kRightFoot: return kAnkle;
    case kLeftToes:
    case kRightToes: return kToes;
    case kLeftShoulder:
    case kRightShoulder: return kCollar;
    case kLeftUpperArm:
    case kRightUpperArm: return kShoulder;
    case kLeftLowerArm:
    case kRightLowerArm: return kElbow;
    case kLeftHand:
    case kRightHand: return kWrist;
    case kLeftEye:
    case kRightEye: return kEye;
    case kJaw: return kJawJoint;
    default: return kTrunk;
    }
}

Axes MakeAxes(const Joint& joint, bool isLeft, const float4& rotation, const float4& parentRotation) {
    xform frame{.q = quatFromFrame(joint.bone, cross(joint.hinge, joint.bone), joint.hinge)};
    float4 sign = joint.sign;
    if (isLeft) {
        frame = MirrorGoal(frame, joint.isOfArm ? kRightHandGoal : kRightFootGoal);
        sign = sign * (joint.isOfArm ? float4{-1, 1, -1} : float4{-1, -1, 1});
    }
    const float4 neutral = joint.neutral * sign * kRadiansPerDegree;
    const float4 swing = quatNormalize({0, halfTangent(neutral.y), halfTangent(neutral.z), 1});
    return {.m_PreQ = quatMul(quatMul(quatConj(parentRotation), frame.q), swing),
            .m_PostQ = quatMul(quatConj(rotation), frame.q),
            .m_Sgn = {sign.x, sign.y, sign.z, 1},
            .m_Limit = {joint.min * kRadiansPerDegree, joint.max * kRadiansPerDegree},
            .m_Type = AxesType::SwingTwist};
}

} // namespace

Axes MakeHumanJoint(int bone, const float4& rotation, const float4& parentRotation) {
    return MakeAxes(JointOf(bone), std::string_view(HumanBoneName(bone)).starts_with("Left"), rotation, parentRotation);
}

Axes MakeFingerJoint(int finger, bool isLeft, const float4& rotation, const float4& parentRotation) {
    Joint joint = finger == 0 ? kThumb : kKnuckle;
    joint.sign.y = std::copysign(1.f, kSpreads[finger]);
    joint.max.y = std::abs(kSpreads[finger]);
    joint.min.y = -joint.max.y;
    return MakeAxes(joint, isLeft, rotation, parentRotation);
}
