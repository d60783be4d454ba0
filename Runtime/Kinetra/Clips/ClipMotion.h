#pragma once
#include "Runtime/Kinetra/Clips/ClipTime.h"
#include "Runtime/Kinetra/Clips/MotionOutput.h"

// The root motion of one clip. Its motion frame comes from its motion curves or from its body, filtered by the clip's
// bake options; the motion of a frame is the step between two motion frames. All frames have unit scale.
namespace kinetra {

// Sample one xform from seven of the clip's muscle-curve slots, at a time in seconds. Missing curves have the
// identity's value.
xform SampleClipMotionX(const ClipMuscleConstant& clip, ClipMemory& memory, float time);
xform SampleClipRootX(const ClipMuscleConstant& clip, ClipMemory& memory, float time);
xform SampleClipGoalX(const ClipMuscleConstant& clip, ClipMemory& memory, int goal, float time);

/// Reads the xform whose seven slots begin at `first`; valueOf(curve) gives the value of a curve.
template <class ValueOf> xform XFormFromSlots(const ClipMuscleConstant& clip, int first, ValueOf valueOf) {
    const auto slot = [&](int offset, float missing) {
        const int32_t curve = clip.m_IndexArray[first + offset];
        return curve < 0 ? missing : valueOf(curve);
    };
    return {{slot(0, 0), slot(1, 0), slot(2, 0), 0}, quatNormalize({slot(3, 0), slot(4, 0), slot(5, 0), slot(6, 1)})};
}

/// The motion frame under a humanoid's body, for a clip without motion curves. The feet are relative to the body.
xform HumanMotionFrame(const ClipMuscleConstant& clip, const xform& body, const xform& leftFoot,
                       const xform& rightFoot);

/// The motion frames at the previous and the current time, and at the clip's start and stop.
struct MotionFrames {
    xform previous, current, start, stop;
};

/// The motion from the previous frame to the current one. A looping clip that steps by more than half of its length is
/// taken to have wrapped, and the motion continues across its end.
xform ClipMotionDelta(const ClipMuscleConstant& clip, const ClipMuscleInput& input, const MotionFrames& frames);

/// Writes m_DX and the three motion frames of a generic clip.
void ClipGenericRootMotion(const ClipMuscleConstant& clip, const ClipMuscleInput& input, MotionOutput& motion,
                           ClipMemory& memory);

} // namespace kinetra
