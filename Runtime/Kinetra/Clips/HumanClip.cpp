#include "Runtime/Kinetra/Clips/HumanClip.h"
#include "Runtime/Kinetra/Clips/ClipMotion.h"
#include "Runtime/Math/FloatToInt.h"

namespace kinetra {

// ---- poses from curves

template <class ValueOf> static void FillPose(const ClipMuscleConstant& clip, HumanPose& pose, ValueOf valueOf) {
    pose.m_RootX = XFormFromSlots(clip, kRootSlots, valueOf);
    for (int goal = 0; goal < HumanGoalCount; ++goal) {
        const xform frame = XFormFromSlots(clip, GoalSlots(goal), valueOf);
        pose.m_GoalArray[goal].m_X.t = frame.t;
        pose.m_GoalArray[goal].m_X.q = frame.q;
    }
    const auto fillMuscles = [&](std::span<float> muscles, int slot) {
        for (float& muscle : muscles) {
            const int32_t curve = clip.m_IndexArray[slot++];
            muscle = curve < 0 ? 0 : valueOf(curve);
        }
    };
    fillMuscles(pose.m_DoFArray, kMuscleSlots);
    fillMuscles(pose.m_LeftHandPose.m_DoFArray, kLeftFingerSlots);
    fillMuscles(pose.m_RightHandPose.m_DoFArray, kRightFingerSlots);
}

void HumanPoseFromValues(const ClipMuscleConstant& clip, const float* values, HumanPose& pose) {
    FillPose(clip, pose, [values](int32_t curve) { return values[curve]; });
}

void HumanPoseFromStartValues(const ClipMuscleConstant& clip, HumanPose& pose) {
    FillPose(clip, pose, [&](int32_t curve) { return clip.m_ValueArrayDelta[curve].m_Start; });
}

static bool IsMirrored(const ClipMuscleConstant& clip, const ClipMuscleInput& input) {
    return clip.m_Mirror != input.mirror;
}

static HumanPose ClipReferencePose(const ClipMuscleConstant& clip, bool isMirrored) {
    HumanPose pose;
    HumanPoseFromStartValues(clip, pose);
    if (isMirrored) HumanPoseMirror(pose);
    return pose;
}

void SubtractReferencePose(const ClipMuscleConstant& clip, const ClipMuscleInput& input, const xform& motionFrame,
                           HumanPose& pose) {
    const bool isMirrored = IsMirrored(clip, input);
    pose.m_RootX = xformMul(isMirrored ? xformMirror(motionFrame) : motionFrame, pose.m_RootX);
    HumanPoseSub(pose, pose, ClipReferencePose(clip, isMirrored));
    for (HumanGoal& goal : pose.m_GoalArray) goal.m_X = xform();
}

void ClipPreviousRootAndFeet(const ClipMuscleConstant& clip, const ClipMuscleInput& input, MotionOutput& motion,
                             ClipMemory& memory) {
    const float time = ClipTimeFromStateTime(clip, input, input.previousTime).seconds;
    motion.m_PrevRootX = SampleClipRootX(clip, memory, time);
    motion.m_PrevLeftFootX = SampleClipGoalX(clip, memory, kLeftFootGoal, time);
    motion.m_PrevRightFootX = SampleClipGoalX(clip, memory, kRightFootGoal, time);
    motion.m_MotionX = SampleClipMotionX(clip, memory, time);
}

// ---- one frame

namespace {

/// A body in the clip's space, with its feet relative to it.
struct BodyAndFeet {
    xform body, leftFoot, rightFoot;
};

/// The moment that target matching aims at.
struct Target {
    ClipTime time;
    int goal = -1; // whose curves are sampled: the opposite one when the clip is mirrored; -1 for none
    xform body, goalX, motionFrame;
};

/// The clip's body and motion frame at its two ends.
struct Cycle {
    xform startBody, stopBody, startFrame, stopFrame;
};

xform MotionFrameUnder(const ClipMuscleConstant& clip, const BodyAndFeet& at) {
    return HumanMotionFrame(clip, at.body, at.leftFoot, at.rightFoot);
}

Cycle GetCycle(const ClipMuscleConstant& clip) {
    const HumanPose& delta = clip.m_DeltaPose;
    const xform stopBody = xformMul(clip.m_StartX, xformInverse(delta.m_RootX));
    if (HasMotionCurves(clip)) return {clip.m_StartX, stopBody, clip.m_MotionStartX, clip.m_MotionStopX};

    const BodyAndFeet start{clip.m_StartX, clip.m_LeftFootStartX, clip.m_RightFootStartX};
    const BodyAndFeet stop{stopBody, xformMul(start.leftFoot, xformInverse(delta.m_GoalArray[kLeftFootGoal].m_X)),
                           xformMul(start.rightFoot, xformInverse(delta.m_GoalArray[kRightFootGoal].m_X))};
    return {start.body, stop.body, MotionFrameUnder(clip, start), MotionFrameUnder(clip, stop)};
}

Target SampleTarget(const ClipMuscleConstant& clip, const ClipMuscleInput& input, bool isMirrored, const Cycle& cycle,
                    ClipMemory& memory) {
    const bool isAtStop = input.targetTime == 1;
    Target target;
    target.time = isAtStop ? ClipTime{clip.m_StopTime, 1, 0} : ClipTimeFromStateTime(clip, input, input.targetTime);
    const float seconds = target.time.seconds;
    target.body = isAtStop ? cycle.stopBody : SampleClipRootX(clip, memory, seconds);

    if (input.targetIndex >= kMatchFirstGoal) {
        const int goal = input.targetIndex - kMatchFirstGoal;
        target.goal = isMirrored ? OppositeGoal(goal) : goal;
        target.goalX = SampleClipGoalX(clip, memory, target.goal, seconds);
    }

    if (isAtStop) // stored in the clip: sampling the end would make the streamed cursor restart in every frame
        target.motionFrame = cycle.stopFrame;
    else if (HasMotionCurves(clip))
        target.motionFrame = SampleClipMotionX(clip, memory, seconds);
    else if (clip.m_HeightFromFeet)
        target.motionFrame = HumanMotionFrame(clip, target.body, SampleClipGoalX(clip, memory, kLeftFootGoal, seconds),
                                              SampleClipGoalX(clip, memory, kRightFootGoal, seconds));
    else
        target.motionFrame = HumanMotionFrame(clip, target.body, xform(), xform());
    return target;
}

/// Closes the loop: spreads the gap between the clip's end and its start over the cycle, by normalized time.
void BlendLoop(const HumanPose& delta, const Cycle& cycle, float time, HumanPose& pose, float previousTime,
               BodyAndFeet& previous, Target& target) {
    const auto correct = [](xform& frame, const xform& gap, float t) { frame = xformMul(frame, xformWeight(gap, t)); };
    // The body's gap is what remains after one cycle of root motion has carried the start along.
    const xform bodyGap =
        xformMul(xformInvMul(cycle.stopBody, cycle.stopFrame), xformInvMul(cycle.startFrame, cycle.startBody));

    xform body = pose.m_RootX;
    correct(body, bodyGap, time);
    HumanPose share;
    HumanPoseWeight(share, delta, time);
    HumanPoseAdd(pose, pose, share);
    pose.m_RootX = body;

    correct(previous.body, bodyGap, previousTime);
    correct(previous.leftFoot, delta.m_GoalArray[kLeftFootGoal].m_X, previousTime);
    correct(previous.rightFoot, delta.m_GoalArray[kRightFootGoal].m_X, previousTime);

    correct(target.body, bodyGap, target.time.normalized);
    if (target.goal >= 0) correct(target.goalX, delta.m_GoalArray[target.goal].m_X, target.time.normalized);
}

/// Moves `frame` on by the root motion of a number of whole cycles.
xform CarryAcrossCycles(const xform& frame, const xform& motionFrame, const Cycle& cycle, uint32_t cycles) {
    xform carried = motionFrame;
    // Exponentiation by squaring, since a script can ask for a time that lies any number of cycles ahead.
    for (xform step = xformInvMul(cycle.startFrame, cycle.stopFrame); cycles; cycles /= 2, step = xformMul(step, step))
        if (cycles % 2) carried = xformMul(carried, step);
    return xformMul(carried, xformInvMul(motionFrame, frame));
}

void MirrorMotion(MotionOutput& motion, int targetGoal) {
    const xform leftFoot = motion.m_PrevLeftFootX;
    motion.m_PrevLeftFootX = MirrorGoal(motion.m_PrevRightFootX, kRightFootGoal);
    motion.m_PrevRightFootX = MirrorGoal(leftFoot, kLeftFootGoal);
    motion.m_DX = xformMirror(motion.m_DX);
    motion.m_TargetX = targetGoal >= 0 ? MirrorGoal(motion.m_TargetX, targetGoal) : xformMirror(motion.m_TargetX);
}

} // namespace

void ClipHumanPoseAndMotion(const ClipMuscleConstant& clip, const ClipMuscleInput& input, const float* values,
                            MotionOutput& motion, HumanPose& pose, ClipMemory& memory) {
    const ClipTime previousTime = ClipTimeFromStateTime(clip, input, input.previousTime);
    const ClipTime time = ClipTimeFromStateTime(clip, input, input.time);
    const bool isMirrored = IsMirrored(clip, input);
    const Cycle cycle = GetCycle(clip);

    HumanPoseFromValues(clip, values, pose);
    BodyAndFeet previous{motion.m_PrevRootX, motion.m_PrevLeftFootX, motion.m_PrevRightFootX};

    // The motion frames come from the curves as they are, before any loop blend.
    MotionFrames frames{motion.m_MotionX, xform(), cycle.startFrame, cycle.stopFrame};
    if (HasMotionCurves(clip)) {
        frames.current = XFormFromSlots(clip, kMotionSlots, [values](int32_t curve) { return values[curve]; });
    } else {
        frames.previous = MotionFrameUnder(clip, previous);
        frames.current = HumanMotionFrame(clip, pose.m_RootX, pose.m_GoalArray[kLeftFootGoal].m_X,
                                          pose.m_GoalArray[kRightFootGoal].m_X);
    }
    motion.m_DX = ClipMotionDelta(clip, input, frames);
    motion.m_MotionX = frames.current;

    Target target = SampleTarget(clip, input, isMirrored, cycle, memory);
    if (clip.BlendsLoop())
        BlendLoop(clip.m_DeltaPose, cycle, time.normalized, pose, previousTime.normalized, previous, target);

    // From the clip's space into that of the motion frame.
    pose.m_RootX = xformInvMul(frames.current, pose.m_RootX);
    for (HumanGoal& goal : pose.m_GoalArray) goal.m_X = xformMul(pose.m_RootX, goal.m_X);
    const xform previousBody = xformInvMul(frames.previous, previous.body);
    motion.m_PrevLeftFootX = xformMul(previousBody, previous.leftFoot);
    motion.m_PrevRightFootX = xformMul(previousBody, previous.rightFoot);

    xform aim = input.targetIndex <= kMatchMotionFrame ? target.motionFrame : xformMul(target.body, target.goalX);
    const uint32_t cyclesAhead = FloatToInt<uint32_t>(target.time.cycles - time.cycles);
    if (clip.BlendsLoop() && cyclesAhead) aim = CarryAcrossCycles(aim, target.motionFrame, cycle, cyclesAhead);
    motion.m_TargetX = xformInvMul(frames.current, aim);

    if (isMirrored) {
        HumanPoseMirror(pose);
        MirrorMotion(motion, target.goal);
    }
}

} // namespace kinetra
