#pragma once
#include "Runtime/Kinetra/Clips/ClipTime.h"
#include "Runtime/Kinetra/Clips/MotionOutput.h"

// One frame of a humanoid clip, in three steps, which keep the streamed cursor moving forwards:
//     ClipPreviousRootAndFeet(clip, input, motion, memory);
//     SampleClip(GetClip(clip), time, memory, output);
//     ClipHumanPoseAndMotion(clip, input, output.values.data(), motion, pose, memory);
namespace kinetra {

/// Samples the body, the feet and the motion curves at the previous time into `motion`. The motion curves go to
/// m_MotionX.
void ClipPreviousRootAndFeet(const ClipMuscleConstant& clip, const ClipMuscleInput& input, MotionOutput& motion,
                             ClipMemory& memory);

/// Computes the pose, with body and goals relative to the motion frame, and the root motion. Both are loop-blended, and
/// mirrored if either the clip or the input asks for it, but not if both do. m_MotionX is never mirrored.
void ClipHumanPoseAndMotion(const ClipMuscleConstant& clip, const ClipMuscleInput& input, const float* values,
                            MotionOutput& motion, HumanPose& pose, ClipMemory& memory);

/// Reads the pose as the curves have it: the body in the clip's space, the goals relative to the body.
void HumanPoseFromValues(const ClipMuscleConstant& clip, const float* values, HumanPose& pose);
void HumanPoseFromStartValues(const ClipMuscleConstant& clip, HumanPose& pose);

/// The difference that an additive layer adds: from the clip's first pose to the one that ClipHumanPoseAndMotion has
/// computed, both mirrored alike. It has no goals.
void SubtractReferencePose(const ClipMuscleConstant& clip, const ClipMuscleInput& input, const xform& motionFrame,
                           HumanPose& pose);

} // namespace kinetra
