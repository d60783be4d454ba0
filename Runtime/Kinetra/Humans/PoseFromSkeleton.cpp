#include "Runtime/Kinetra/Humans/PoseFromSkeleton.h"
#include "Runtime/Kinetra/Humans/HumanIK.h"
#include "Runtime/Kinetra/Humans/Retarget.h"
#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"
#include <cassert>

namespace kinetra {

void HumanGetBoneMuscles(const Human& human, const SkeletonPose& local, int bone, HumanPose& pose) {
    assert(human.Has(bone));
    const float4 values = SkeletonGetDoF(*human.m_Skeleton, local, human.NodeOf(bone));
    const auto [x, y, z] = HumanBoneMuscles[bone];
    for (const auto& [muscle, value] : {std::pair{x, values.x}, {y, values.y}, {z, values.z}})
        if (muscle != kNoMuscle) pose.m_DoFArray[muscle] = value;
}

void HumanGetBodyAndGoals(const Human& human, const SkeletonPose& global, HumanPose& pose) {
    const xform body{HumanCenterOfMass(human, global), HumanBodyOrientation(human, global)};
    pose.m_RootX = {body.t / human.m_Scale, body.q};
    for (int goal = 0; goal < HumanGoalCount; ++goal) {
        const int32_t node = human.NodeOf(HumanGoalChains[goal].end);
        xform frame{global.m_X[node].t, AxesFrameFromNode(human, node, global.m_X[node].q)};
        if (IsFootGoal(goal)) frame.t = xformMulVec(frame, kAxisX * human.m_Skeleton->AxesOf(node)->m_Length);
        pose.m_GoalArray[goal].m_X = xformInvMul(body, frame);
        pose.m_GoalArray[goal].m_X.t *= 1 / human.m_Scale;
    }
}

void HumanGetRestPose(const Human& human, SkeletonPose& global, HumanPose& pose) {
    if (human.m_Scale == 0) return; // translations are measured in the scale
    const SkeletonPose& local = *human.m_SkeletonPose;
    SkeletonPoseComputeGlobal(*human.m_Skeleton, local, global);
    for (int bone = kHips + 1; bone < HumanBoneCount; ++bone)
        if (human.Has(bone)) HumanGetBoneMuscles(human, local, bone, pose);
    if (human.m_HasLeftHand) HandPoseFromSkeleton(*human.m_LeftHand, *human.m_Skeleton, local, pose.m_LeftHandPose);
    if (human.m_HasRightHand) HandPoseFromSkeleton(*human.m_RightHand, *human.m_Skeleton, local, pose.m_RightHandPose);

    HumanGetBodyAndGoals(human, global, pose);
    // The skeleton's own root may stand anywhere; m_RootX is measured from the avatar's.
    pose.m_RootX = {human.m_RootX.t / human.m_Scale};
    for (HumanGoal& goal : pose.m_GoalArray) goal.m_X = xformMul(pose.m_RootX, goal.m_X);
}

} // namespace kinetra
