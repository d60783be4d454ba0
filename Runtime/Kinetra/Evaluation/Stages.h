#pragma once
#include "Runtime/Kinetra/Evaluation/AnimatorValueSet.h"
#include "Runtime/Kinetra/Evaluation/ControllerData.h"

// One frame of one animator, in the order in which the stages are called. A stage touches only the animator's own data
// sets, so animators run in parallel; it allocates nothing and reports nothing.
namespace kinetra {

/// An animator's data sets, with a controller bound: memory.m_ControllerMemory, workspace.controllerWorkspace,
/// output.dynamicValues and input.gotoStates are filled.
struct AvatarDataSets {
    const AvatarConstant& avatar;
    const AvatarInput& input;
    AvatarOutput& output;
    AvatarMemory& memory;
    AvatarWorkspace& workspace;
};

/// Advances every state machine, and resets the triggers of the transitions that completed.
void EvaluateStateMachines(const AvatarDataSets& data, const ControllerConstant& controller, const AnimationSet& set);

/// Samples and blends the clips of every layer into output.dynamicValues, motionOutput and the human poses, lists them
/// in clipInfos, and lets curves drive parameters.
void EvaluateLayers(const AvatarDataSets& data, const AnimatorValueSet& valueSet, AnimationSetMemory& setMemory);

/// Moves memory.m_AvatarX by this frame's root motion.
void IntegrateRootMotion(const AvatarDataSets& data);

// The following stages do nothing without a human.

/// Poses the human skeleton under m_AvatarX. It takes output.humanPose into world space, so it runs once for each
/// EvaluateLayers.
void EvaluateRetarget(const AvatarDataSets& data, const ControllerConstant& controller);

/// Solves look-at and goals, and clears their weights. It may run again, on top of its last result.
void EvaluateIK(const AvatarDataSets& data);

/// Shares the limbs' twist out, and writes output.skeletonPose: local, with m_AvatarX in node 0.
void EvaluateSkeletonOutput(const AvatarDataSets& data);

} // namespace kinetra
