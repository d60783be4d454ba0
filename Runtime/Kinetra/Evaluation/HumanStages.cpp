#include "Runtime/Kinetra/Evaluation/RootMotion.h"
#include "Runtime/Kinetra/Humans/HumanIK.h"
#include "Runtime/Kinetra/Humans/Retarget.h"
#include "Runtime/Kinetra/Humans/Twist.h"
#include <algorithm>

namespace kinetra {

static bool HasHumanSkeleton(const AvatarDataSets& data) { return data.workspace.humanSkeletonPose; }

void EvaluateRetarget(const AvatarDataSets& data, const ControllerConstant& controller) {
    if (!HasHumanSkeleton(data)) return;
    const AvatarWorkspace& workspace = data.workspace;
    HumanPose& pose = *data.output.humanPose;
    HumanPose& base = *data.output.humanPoseBase;

    // The base pose places the body, so that a waving arm on an upper layer does not shift the hips.
    const HumanPose* fullPose = nullptr;
    if (data.input.baseFromFullPose) {
        HumanPoseCopy(base, pose);
    } else if (controller.m_LayerCount > 1) {
        HumanPoseCopy(*workspace.humanPoseScratch, pose);
        fullPose = workspace.humanPoseScratch;
    }
    HumanPoseToSkeleton(*data.avatar.m_Human, base, fullPose, GetUnmirroredRoot(data.memory), pose,
                        *workspace.humanSkeletonPose, *workspace.humanSkeletonGlobalPose);

    if (workspace.footIKWeight == 0) return;
    StabilizeFoot(data, kLeftFootGoal);
    StabilizeFoot(data, kRightFootGoal);
}

void EvaluateIK(const AvatarDataSets& data) {
    if (!HasHumanSkeleton(data)) return;
    const Human& human = *data.avatar.m_Human;
    HumanPose& pose = *data.output.humanPose;
    SkeletonPose& local = *data.workspace.humanSkeletonPose;
    SkeletonPose& global = *data.workspace.humanSkeletonGlobalPose;

    local.m_X[0] = pose.m_RootX;
    if (HumanPoseWantsIK(pose)) {
        SkeletonPoseComputeGlobal(*human.m_Skeleton, local, global);
        HumanSolveIK(human, pose, local, global, *data.workspace.humanSkeletonScratchPose);
    }

    data.memory.m_LeftFootX = pose.m_GoalArray[kLeftFootGoal].m_X;
    data.memory.m_RightFootX = pose.m_GoalArray[kRightFootGoal].m_X;
    pose.m_LookAtWeight = float4Zero();
    for (HumanGoal& goal : pose.m_GoalArray) goal.m_WeightT = goal.m_WeightR = 0;
}

static xform GlobalOf(const Skeleton& skeleton, const SkeletonPose& local, int32_t node) {
    const int32_t parent = skeleton.ParentOf(node);
    return parent < 0 ? local.m_X[node] : xformMul(GlobalOf(skeleton, local, parent), local.m_X[node]);
}

void EvaluateSkeletonOutput(const AvatarDataSets& data) {
    if (!HasHumanSkeleton(data)) return;
    const AvatarConstant& avatar = data.avatar;
    SkeletonPose& output = *data.output.skeletonPose;

    // Twist is shared on a copy: another IK pass starts from the pose without it.
    SkeletonPose& body = *data.workspace.humanSkeletonGlobalPose;
    SkeletonPoseCopy(*data.workspace.humanSkeletonPose, body);
    HumanTwistSolve(*avatar.m_Human, body, *data.workspace.humanSkeletonScratchPose);

    SkeletonPoseCopy(*avatar.m_AvatarSkeletonPose, output);
    output.m_X[0] = GetUnmirroredRoot(data.memory);

    // The human's root holds the body, in the world. The avatar's node in its place stays at rest, and the hips take
    // the body's transform over.
    const int32_t aboveHips = std::max(avatar.m_HumanSkeletonIndexArray[0], 0);
    const xform hips = xformMul(body.m_X[0], body.m_X[1]);
    body.m_X[1] = xformInvMul(GlobalOf(*avatar.m_AvatarSkeleton, output, aboveHips), hips);
    body.m_X[0] = output.m_X[aboveHips];
    SkeletonPoseCopyToIndices(body, output, avatar.m_HumanSkeletonIndexArray);
    output.m_X[0] = data.memory.m_AvatarX;
}

} // namespace kinetra
