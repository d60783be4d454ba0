#pragma once
#include "Runtime/Kinetra/Evaluation/Stages.h"

// What the stages do with the blended root motion.
namespace kinetra {

// ---- a generic avatar

/// Takes the motion out of the root-motion bone's values, so that it is not applied twice: under `motionFrame`, the
/// bone keeps the global pose that the clip gave it.
void RebaseRootMotionBone(const AnimatorValueSet& valueSet, const xform& motionFrame, ValueArray& values,
                          AvatarWorkspace& workspace);

/// Rebases the bone in a clip's values, and in the start and stop values that its loop blend needs.
void RebaseRootMotionBoneForClip(const AnimatorValueSet& valueSet, const ClipMuscleConstant& clip,
                                 const MotionOutput& motion, ValueArray& values, AvatarWorkspace& workspace);

// ---- a human

/// The root without the mirroring of a negative scale, which games flip a character with. The pose is solved under it,
/// and the transforms mirror the result.
xform GetUnmirroredRoot(const AvatarMemory& memory);

void ResetFootSpeeds(AvatarWorkspace& workspace);
/// Raises the workspace's foot speeds to those of one clip.
void MeasureFootSpeeds(const AvatarDataSets& data, const MotionOutput& motion, const HumanPose& pose);

/// Corrects the motion so that the point between the feet, nearer to the slower one, stays where the last frame left
/// it although the blend has changed. Then finds this frame's pivot, and the new root.
void PivotOnFeet(const AvatarDataSets& data);

/// Turns foot IK on for one goal. With AvatarInput::stabilizeFeet, the goal moves no faster than the clips move it.
void StabilizeFoot(const AvatarDataSets& data, int goal);

} // namespace kinetra
