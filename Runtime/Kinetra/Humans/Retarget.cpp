#include "Runtime/Kinetra/Humans/Retarget.h"
#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"
#include <utility>

namespace kinetra {

void HumanFoldMissingBones(const Human& human, HumanPose& pose) {
    // A shoulder's range, as a share of its arm's.
    constexpr float kShoulderLift = 0.15f, kShoulderSwing = 0.28125f;

    const auto foldMuscle = [&](HumanDoF from, HumanDoF onto, float share) {
        pose.m_DoFArray[onto] += std::exchange(pose.m_DoFArray[from], 0.f) * share;
    };
    const auto foldBone = [&](HumanBone missing, HumanBone neighbour, float shareY, float shareZ) {
        if (human.Has(missing)) return;
        const BoneMuscles &from = HumanBoneMuscles[missing], &onto = HumanBoneMuscles[neighbour];
        if (from.x != kNoMuscle) foldMuscle(from.x, onto.x, 1);
        foldMuscle(from.y, onto.y, shareY);
        foldMuscle(from.z, onto.z, shareZ);
    };
    foldBone(kNeck, kHead, 1, 1);
    foldBone(kChest, kSpine, 1, 1);
    foldBone(kLeftShoulder, kLeftUpperArm, kShoulderSwing, kShoulderLift);
    foldBone(kRightShoulder, kRightUpperArm, kShoulderSwing, kShoulderLift);
}

void HumanSetBoneRotations(const Human& human, const HumanPose& pose, SkeletonPose& local) {
    const Skeleton& skeleton = *human.m_Skeleton;
    const auto valueOf = [&](HumanDoF muscle) { return muscle == kNoMuscle ? 0 : pose.m_DoFArray[muscle]; };
    for (int bone = kHips + 1; bone < HumanBoneCount; ++bone) {
        if (!human.Has(bone)) continue;
        const BoneMuscles& muscles = HumanBoneMuscles[bone];
        SkeletonSetDoF(skeleton, local, {valueOf(muscles.x), valueOf(muscles.y), valueOf(muscles.z), 0},
                       human.NodeOf(bone));
    }
    if (human.m_HasLeftHand) HandPoseToSkeleton(*human.m_LeftHand, skeleton, pose.m_LeftHandPose, local);
    if (human.m_HasRightHand) HandPoseToSkeleton(*human.m_RightHand, skeleton, pose.m_RightHandPose, local);
}

static float4 HumanBoneMassPoint(const Human& human, const SkeletonPose& global, int bone) {
    const auto at = [&](int joint) { return global.m_X[human.NodeOf(joint)].t; };
    const auto middleOf = [&](auto... joints) { return (at(joints) + ...) * (1.f / sizeof...(joints)); };
    switch (bone) {
    case kHips: return middleOf(kLeftUpperLeg, kRightUpperLeg, kSpine);
    case kLeftUpperLeg: return middleOf(bone, kLeftLowerLeg);
    case kRightUpperLeg: return middleOf(bone, kRightLowerLeg);
    case kLeftLowerLeg: return middleOf(bone, kLeftFoot);
    case kRightLowerLeg: return middleOf(bone, kRightFoot);
    case kSpine:
        if (human.Has(kChest)) return middleOf(bone, kChest);
        return at(bone) * 0.1f + middleOf(kLeftUpperArm, kRightUpperArm) * 0.9f;
    case kChest:
        if (human.Has(kNeck) && human.Has(kLeftShoulder) && human.Has(kRightShoulder))
            return middleOf(bone, kNeck, kLeftShoulder, kRightShoulder);
        return middleOf(bone, kLeftUpperArm, kRightUpperArm);
    case kNeck: return middleOf(bone, kHead);
    case kLeftShoulder: return middleOf(bone, kLeftUpperArm);
    case kRightShoulder: return middleOf(bone, kRightUpperArm);
    case kLeftUpperArm: return middleOf(bone, kLeftLowerArm);
    case kRightUpperArm: return middleOf(bone, kRightLowerArm);
    case kLeftLowerArm: return middleOf(bone, kLeftHand);
    case kRightLowerArm: return middleOf(bone, kRightHand);
    default: return at(bone);
    }
}

float4 HumanCenterOfMass(const Human& human, const SkeletonPose& global) {
    float4 moment;
    float mass = 0;
    for (int bone = 0; bone < HumanBoneCount; ++bone) {
        if (!human.Has(bone)) continue;
        moment += HumanBoneMassPoint(human, global, bone) * human.m_HumanBoneMass[bone];
        mass += human.m_HumanBoneMass[bone];
    }
    return moment * reciprocal(float4All(mass));
}

float4 HumanBodyOrientation(const Human& human, const SkeletonPose& global) {
    const auto at = [&](HumanBone joint) { return global.m_X[human.NodeOf(joint)].t; };
    const float4 up = normalize(at(kLeftUpperArm) + at(kRightUpperArm) - at(kLeftUpperLeg) - at(kRightUpperLeg));
    const float4 across = at(kRightUpperLeg) - at(kLeftUpperLeg) + at(kRightUpperArm) - at(kLeftUpperArm);
    const float4 right = normalize(across - up * dot(across, up));
    return quatNormalize(quatMul(quatFromFrame(right, up, cross(right, up)), quatConj(human.m_RootX.q)));
}

/// Scales a frame from the pose's units to the human's size, and places it under the root.
static xform Placed(const Human& human, const xform& rootX, xform frame) {
    frame.t *= human.m_Scale;
    return xformMul(rootX, frame);
}

void HumanPoseToSkeleton(const Human& human, const HumanPose& pose, const HumanPose* musclePose, const xform& rootX,
                         HumanPose& outPose, SkeletonPose& local, SkeletonPose& global) {
    const Skeleton& skeleton = *human.m_Skeleton;

    HumanPoseCopy(outPose, pose);
    outPose.m_RootX = Placed(human, rootX, pose.m_RootX);
    for (int goal = 0; goal < HumanGoalCount; ++goal) {
        xform& frame = outPose.m_GoalArray[goal].m_X;
        frame = Placed(human, rootX, (musclePose ? *musclePose : pose).m_GoalArray[goal].m_X);
        if (!IsFootGoal(goal)) continue;
        const float soleToAnkle = skeleton.AxesOf(human.NodeOf(HumanGoalChains[goal].end))->m_Length;
        frame.t = xformMulVec(frame, kAxisX * -soleToAnkle);
    }

    SkeletonPoseCopy(*human.m_SkeletonPose, local);
    HumanFoldMissingBones(human, outPose);
    HumanSetBoneRotations(human, outPose, local);

    // The hips hang under the body so that its centre of mass and orientation are the root's.
    SkeletonPoseComputeGlobal(skeleton, local, global);
    const xform body{HumanCenterOfMass(human, global), HumanBodyOrientation(human, global)};
    const int32_t hips = human.NodeOf(kHips);
    local.m_X[hips] = xformInvMul(body, global.m_X[hips]);

    if (musclePose) {
        HumanPoseCopy(outPose, *musclePose, /*keepRootAndGoals*/ true);
        HumanFoldMissingBones(human, outPose);
        HumanSetBoneRotations(human, outPose, local);
    }
    local.m_X[0] = outPose.m_RootX;
}

} // namespace kinetra
