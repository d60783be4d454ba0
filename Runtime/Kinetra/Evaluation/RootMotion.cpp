#include "Runtime/Kinetra/Evaluation/RootMotion.h"
#include <algorithm>

namespace kinetra {

static xform RootAfterMotion(const AvatarDataSets& data) {
    xform step = data.output.motionOutput->m_DX;
    step.t *= data.avatar.MotionScale();
    return xformMul(data.memory.m_AvatarX, step);
}

void IntegrateRootMotion(const AvatarDataSets& data) {
    if (data.avatar.HasRootMotion()) data.memory.m_AvatarX = RootAfterMotion(data);
}

// ---- a generic avatar

void RebaseRootMotionBone(const AnimatorValueSet& valueSet, const xform& motionFrame, ValueArray& values,
                          AvatarWorkspace& workspace) {
    const AvatarConstant& avatar = *valueSet.avatar;
    const int32_t bone = int32_t(NodeCount(workspace.rootMotionSkeletonPose)) - 1; // the last node of the chain
    if (bone < 1 || avatar.m_RootMotionBoneIndex < 1) return;
    const Skeleton& chain = *avatar.m_RootMotionSkeleton;
    const BlobArray<int32_t>& avatarNodes = avatar.m_RootMotionSkeletonIndexArray;
    if (avatarNodes[bone] < 0 || chain.ParentOf(bone) < 0) return;

    SkeletonPose& local = *workspace.rootMotionSkeletonPose;
    SkeletonPose& global = *workspace.rootMotionSkeletonGlobalPose;
    local.m_X[0] = xform();
    for (int32_t i = 1; i <= bone; ++i)
        if (const int32_t node = avatarNodes[i]; node >= 0)
            local.m_X[i] = NodeFromValues(values, valueSet.nodeIndices[node], avatar.m_AvatarSkeletonPose->m_X[node]);
    SkeletonPoseComputeGlobal(chain, local, global);

    local.m_X[0] = motionFrame;
    SkeletonPoseComputeGlobalChain(chain, local, global, chain.ParentOf(bone), 0);
    SkeletonPoseComputeLocalChain(chain, global, local, bone, bone);
    ValuesFromNode(local.m_X[bone], valueSet.nodeIndices[avatarNodes[bone]], values);
}

void RebaseRootMotionBoneForClip(const AnimatorValueSet& valueSet, const ClipMuscleConstant& clip,
                                 const MotionOutput& motion, ValueArray& values, AvatarWorkspace& workspace) {
    // Without motion curves there is nothing to take out, and the slot's start and stop frames are another clip's.
    if (clip.m_IndexArray[kMotionSlots] == -1) return;
    if (clip.BlendsLoop()) {
        RebaseRootMotionBone(valueSet, motion.m_MotionStartX, *workspace.controllerWorkspace->startValues, workspace);
        RebaseRootMotionBone(valueSet, motion.m_MotionStopX, *workspace.controllerWorkspace->stopValues, workspace);
    }
    RebaseRootMotionBone(valueSet, motion.m_MotionX, values, workspace);
}

// ---- a human

xform GetUnmirroredRoot(const AvatarMemory& memory) {
    xform root = memory.m_AvatarX;
    for (int axis = 0; axis < 3; ++axis) root.s[axis] = std::abs(root.s[axis]);
    return root;
}

static float AngleOf(const float4& rotation) { return length(quatToAngles(rotation)); }

void ResetFootSpeeds(AvatarWorkspace& workspace) {
    workspace.leftFootSpeedT = workspace.leftFootSpeedQ = 0;
    workspace.rightFootSpeedT = workspace.rightFootSpeedQ = 0;
}

void MeasureFootSpeeds(const AvatarDataSets& data, const MotionOutput& motion, const HumanPose& pose) {
    const float deltaTime = data.input.deltaTime;
    if (deltaTime == 0) return;
    const auto measure = [&](int goal, const xform& previous, float& speed, float& angularSpeed) {
        const xform step = xformInvMul(previous, xformMul(motion.m_DX, pose.m_GoalArray[goal].m_X));
        speed = std::max(speed, length(step.t) / deltaTime);
        angularSpeed = std::max(angularSpeed, AngleOf(step.q) / deltaTime);
    };
    AvatarWorkspace& workspace = data.workspace;
    measure(kLeftFootGoal, motion.m_PrevLeftFootX, workspace.leftFootSpeedT, workspace.leftFootSpeedQ);
    measure(kRightFootGoal, motion.m_PrevRightFootX, workspace.rightFootSpeedT, workspace.rightFootSpeedQ);
}

void PivotOnFeet(const AvatarDataSets& data) {
    constexpr float kRestingSpeed = 0.25f; // added to the speed of each foot, so that two slow feet share the pivot
    AvatarMemory& memory = data.memory;
    MotionOutput& motion = *data.output.motionOutput;
    if (!memory.m_FirstEval) {
        const float4 pivot = float4Lerp(motion.m_PrevLeftFootX.t, motion.m_PrevRightFootX.t, memory.m_PivotWeight);
        const float4 slide = (memory.m_Pivot - pivot) * float4{1, 0, 1, 0};
        motion.m_DX.t = xformMulVec(motion.m_DX, slide * data.input.feetPivotActive);
    }

    const float left = data.workspace.leftFootSpeedT + kRestingSpeed;
    const float right = data.workspace.rightFootSpeedT + kRestingSpeed;
    const auto& goals = data.output.humanPose->m_GoalArray;
    memory.m_PivotWeight = saturate(left / (left + right));
    memory.m_Pivot = float4Lerp(goals[kLeftFootGoal].m_X.t, goals[kRightFootGoal].m_X.t, memory.m_PivotWeight);
    data.workspace.avatarX = RootAfterMotion(data);
}

/// Returns the share of a step that a foot of this speed may take. A slow foot is held still, and a fast one may catch
/// up at twice its speed.
static float AllowedShare(float step, float deltaTime, float speed, float stillUpTo, float fastAbove) {
    const float limit = speed <= stillUpTo ? 0 : speed > fastAbove ? 2 * speed : speed;
    return step > 0 ? saturate(limit * deltaTime / step) : 1;
}

static xform LimitFootSpeed(const AvatarDataSets& data, const xform& last, const xform& wanted, float footSpeed,
                            float footAngularSpeed) {
    constexpr float kStillSpeed = 0.1f, kFastSpeed = 1; // units a second
    constexpr float kStillTurn = 10 * kRadiansPerDegree, kFastTurn = 100 * kRadiansPerDegree;
    const float deltaTime = data.input.deltaTime;
    if (deltaTime == 0) return last;

    const xform &rootBefore = data.memory.m_AvatarX, &rootAfter = data.workspace.avatarX;
    const float speed = footSpeed + length(rootAfter.t - rootBefore.t) / deltaTime;
    const float angularSpeed = footAngularSpeed + AngleOf(quatMul(quatConj(rootBefore.q), rootAfter.q)) / deltaTime;

    float4 move = quatMulVec(quatConj(last.q), wanted.t - last.t);
    float4 turn = quatToAngles(quatNormalize(quatMul(quatConj(last.q), wanted.q)));
    move *= AllowedShare(length(move), deltaTime, speed, kStillSpeed, kFastSpeed);
    turn *= AllowedShare(length(turn), deltaTime, angularSpeed, kStillTurn, kFastTurn);
    return xformMul(last, {move, quatFromAngles(turn)});
}

void StabilizeFoot(const AvatarDataSets& data, int goal) {
    const bool isLeft = goal == kLeftFootGoal;
    const AvatarMemory& memory = data.memory;
    const AvatarWorkspace& workspace = data.workspace;
    HumanGoal& foot = data.output.humanPose->m_GoalArray[goal];
    foot.m_WeightT = foot.m_WeightR = workspace.footIKWeight;

    if (data.input.stabilizeFeet && !memory.m_FirstEval)
        foot.m_X = isLeft ? LimitFootSpeed(data, memory.m_LeftFootX, foot.m_X, workspace.leftFootSpeedT,
                                           workspace.leftFootSpeedQ)
                          : LimitFootSpeed(data, memory.m_RightFootX, foot.m_X, workspace.rightFootSpeedT,
                                           workspace.rightFootSpeedQ);

    // The Z axis of both foot goals points to the right.
    const Human& human = *data.avatar.m_Human;
    const float spacing = (isLeft ? -1 : 1) * human.m_Scale * human.m_FeetSpacing;
    foot.m_X.t += GetUnmirroredRoot(memory).s * quatMulVec(foot.m_X.q, kAxisZ * spacing) * float4{1, 0, 1, 0};
}

} // namespace kinetra
