#pragma once
#include "Runtime/Kinetra/Clips/ClipTime.h"
#include "Runtime/Kinetra/Clips/MotionOutput.h"

// One frame of a humanoid clip, in three steps, which keep the streamed cursor moving forwards:
//     ClipPreviousRootAndFeet(clip, input, motion, memory);
//     SampleClip(GetClip(clip), time, memory, output);
//     ClipHumanPoseAndMotion(clip, input, output.values.data(), motion, pose, memory);
namespace kinetra {

/// Leaves the body, the feet and the motion curves at the previous time in `motion`, the last in m_MotionX.
void ClipPreviousRootAndFeet(const ClipMuscleConstant& clip, const ClipMuscleInput& input, MotionOutput& motion,
                             ClipMemory& memory);

/// Makes the pose, with body and goals relative to the motion frame, and the motion: loop-blended, and mirrored when
/// either the clip or the input says so. m_MotionX is never mirrored.
void ClipHumanPoseAndMotion(const ClipMuscleConstant& clip, const ClipMuscleInput& input, const float* values,
                            MotionOutput& motion, HumanPose& pose, ClipMemory& memory);

/// The pose as the curves have it: the body in the clip's space, the goals relative to the body.
void HumanPoseFromValues(const ClipMuscleConstant& clip, const float* values, HumanPose& pose);
void HumanPoseFromStartValues(const ClipMuscleConstant& clip, HumanPose& pose);

/// What an additive layer measures the clip against: its first pose, mirrored when the clip is.
void ClipReferencePose(const ClipMuscleConstant& clip, HumanPose& pose);

} // namespace kinetra
