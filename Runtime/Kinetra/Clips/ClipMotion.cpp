#include "Runtime/Kinetra/Clips/ClipMotion.h"
#include <algorithm>

namespace kinetra {

static xform SampleXForm(const ClipMuscleConstant& clip, ClipMemory& memory, int firstSlot, float time) {
    const Clip& curves = GetClip(clip);
    return XFormFromSlots(clip, firstSlot, [&](int32_t curve) { return SampleClipCurve(curves, time, memory, curve); });
}

xform SampleClipMotionX(const ClipMuscleConstant& clip, ClipMemory& memory, float time) {
    return SampleXForm(clip, memory, kMotionSlots, time);
}
xform SampleClipRootX(const ClipMuscleConstant& clip, ClipMemory& memory, float time) {
    return SampleXForm(clip, memory, kRootSlots, time);
}
xform SampleClipGoalX(const ClipMuscleConstant& clip, ClipMemory& memory, int goal, float time) {
    return SampleXForm(clip, memory, GoalSlots(goal), time);
}

/// The part of `frame` that becomes root motion under the clip's bake options. `start` is that frame at the start time.
static xform ApplyBakeOptions(const ClipMuscleConstant& clip, const xform& frame, const xform& start) {
    const auto coordinate = [&](int axis, bool isBaked, bool isFromStart) {
        return (isBaked ? start : frame).t[axis] - (isFromStart ? start.t[axis] : 0);
    };
    xform motion;
    motion.t.x = coordinate(0, clip.m_LoopBlendPositionXZ, clip.m_KeepOriginalPositionXZ);
    motion.t.y = coordinate(1, clip.m_LoopBlendPositionY, clip.m_KeepOriginalPositionY) + clip.m_Level;
    motion.t.z = coordinate(2, clip.m_LoopBlendPositionXZ, clip.m_KeepOriginalPositionXZ);

    motion.q = quatYaw(clip.m_LoopBlendOrientation ? start.q : frame.q);
    if (clip.m_KeepOriginalOrientation) motion.q = quatMul(motion.q, quatConj(quatYaw(start.q)));
    if (clip.m_OrientationOffsetY != 0)
        motion.q = quatMul(motion.q, quatYaw({0, halfTangent(clip.m_OrientationOffsetY * kRadiansPerDegree), 0, 1}));
    return motion;
}

static xform LoweredToFeet(xform body, const xform& leftFoot, const xform& rightFoot) {
    body.t.y = std::min({body.t.y, xformMulVec(body, leftFoot.t).y, xformMulVec(body, rightFoot.t).y});
    return body;
}

xform HumanMotionFrame(const ClipMuscleConstant& clip, const xform& body, const xform& leftFoot,
                       const xform& rightFoot) {
    if (!clip.m_HeightFromFeet) return ApplyBakeOptions(clip, body, clip.m_StartX);
    return ApplyBakeOptions(clip, LoweredToFeet(body, leftFoot, rightFoot),
                            LoweredToFeet(clip.m_StartX, clip.m_LeftFootStartX, clip.m_RightFootStartX));
}

xform ClipMotionDelta(const ClipMuscleConstant& clip, const ClipMuscleInput& input, const MotionFrames& frames) {
    constexpr float kLargestStepWithoutWrap = 0.5f;
    if (!clip.m_LoopTime)
        return input.time == input.previousTime ? xform() : xformInvMul(frames.previous, frames.current);

    const float step = ClipTimeFromStateTime(clip, input, input.time).normalized -
                       ClipTimeFromStateTime(clip, input, input.previousTime).normalized;
    const auto acrossLoop = [&](const xform& leftAt, const xform& enteredAt) {
        return xformMul(xformInvMul(frames.previous, leftAt), xformInvMul(enteredAt, frames.current));
    };
    if (step < -kLargestStepWithoutWrap) return acrossLoop(frames.stop, frames.start);
    if (step > kLargestStepWithoutWrap) return acrossLoop(frames.start, frames.stop);
    return step == 0 ? xform() : xformInvMul(frames.previous, frames.current);
}

void ClipGenericRootMotion(const ClipMuscleConstant& clip, const ClipMuscleInput& input, MotionOutput& motion,
                           ClipMemory& memory) {
    motion.m_DX = motion.m_MotionX = xform();
    if (clip.m_IndexArray[kMotionSlots] == -1) return;

    const auto baked = [&](const xform& frame) { return ApplyBakeOptions(clip, frame, clip.m_MotionStartX); };
    const auto frameAt = [&](double stateTime) {
        return baked(SampleClipMotionX(clip, memory, ClipTimeFromStateTime(clip, input, stateTime).seconds));
    };
    const MotionFrames frames{frameAt(input.previousTime), frameAt(input.time), baked(clip.m_MotionStartX),
                              baked(clip.m_MotionStopX)};
    motion.m_MotionX = frames.current;
    motion.m_MotionStartX = frames.start;
    motion.m_MotionStopX = frames.stop;
    motion.m_DX = ClipMotionDelta(clip, input, frames);
}

} // namespace kinetra
