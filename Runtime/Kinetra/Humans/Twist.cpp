#include "Runtime/Kinetra/Humans/Twist.h"
#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"

namespace kinetra {

/// Lets `change` set the node's local rotation, and restores the child's global rotation.
template <class Change> static void TurnAboveChild(const Skeleton& skeleton, SkeletonPose& local, SkeletonPose& work,
                                                   int32_t node, int32_t child, Change change) {
    // `work` holds the rotations relative to the node's parent.
    work.m_X[skeleton.ParentOf(node)].q = quatIdentity();
    SkeletonPoseComputeGlobalRotationChain(skeleton, local, work, child, node);
    change(local.m_X[node].q);
    SkeletonPoseComputeGlobalRotationChain(skeleton, local, work, skeleton.ParentOf(child), node);
    SkeletonPoseComputeLocalRotationChain(skeleton, work, local, child, child);
}

void DistributeTwist(const Human& human, SkeletonPose& local, SkeletonPose& work, int bone, int child, float factor) {
    const Skeleton& skeleton = *human.m_Skeleton;
    const int32_t node = human.NodeOf(bone);
    TurnAboveChild(skeleton, local, work, node, human.NodeOf(child), [&](float4& rotation) {
        const float4 before = rotation;
        SkeletonSetDoF(skeleton, local, SkeletonGetDoF(skeleton, local, node) * float4{factor, 1, 1, 1}, node);
        SkeletonAlignBoneAxis(skeleton, before, rotation, node);
    });
}

void HumanTwistSolve(const Human& human, SkeletonPose& local, SkeletonPose& work) {
    // From the far end inwards: a segment hands its own twist on before it receives its parent's.
    for (int goal = 0; goal < HumanGoalCount; ++goal) {
        const GoalChain& limb = HumanGoalChains[goal];
        const bool isLeg = IsFootGoal(goal);
        DistributeTwist(human, local, work, limb.mid, limb.end, isLeg ? human.m_LegTwist : human.m_ForeArmTwist);
        DistributeTwist(human, local, work, limb.top, limb.mid, isLeg ? human.m_UpperLegTwist : human.m_ArmTwist);
    }
}

void TransferTwistToParent(const Human& human, SkeletonPose& local, SkeletonPose& work, int midBone, int endBone) {
    const Skeleton& skeleton = *human.m_Skeleton;
    const int32_t mid = human.NodeOf(midBone), end = human.NodeOf(endBone);
    const float4 midFrame = skeleton.AxesOf(mid)->m_PostQ;
    const Axes& endAxes = *skeleton.AxesOf(end);

    const float4 fromRest = quatMul(quatMul(local.m_X[end].q, endAxes.m_PostQ), quatConj(endAxes.m_PreQ));
    const float4 inMidFrame = quatMul(quatMul(quatConj(midFrame), fromRest), midFrame);
    const float4 twist =
        quatMul(quatMul(midFrame, quatNormalize({inMidFrame.x, 0, 0, inMidFrame.w})), quatConj(midFrame));
    TurnAboveChild(skeleton, local, work, mid, end, [&](float4& rotation) { rotation = quatMul(rotation, twist); });
}

} // namespace kinetra
