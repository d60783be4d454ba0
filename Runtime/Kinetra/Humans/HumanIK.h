#pragma once
#include "Runtime/Kinetra/Humans/Human.h"
#include "Runtime/Kinetra/Humans/HumanPose.h"

namespace kinetra {

bool HumanPoseWantsIK(const HumanPose& pose); // whether any goal or the look-at has a weight above 0

/// Turns body, head and eyes to the look-at target, then moves and turns feet and hands to their goals, each by its
/// weight. `pose` is as HumanPoseToSkeleton left it, and `global` holds the globals of `local`. The result is in
/// `local`; `global` and `work` are scratch.
void HumanSolveIK(const Human& human, const HumanPose& pose, SkeletonPose& local, SkeletonPose& global,
                  SkeletonPose& work);

/// A share of the rotation about `pivot` that turns a look ray onto the target. The ray starts at `position` and runs
/// against `axis` of the frame `rotation`.
float4 LookAtRotation(const float4& pivot, const float4& position, const float4& rotation, const float4& axis,
                      const float4& target, float weight);

/// Gives a goal's foot or hand a global rotation, and moves its twist onto the bone above.
void SetGoalEndRotation(const Human& human, const float4& rotation, int goal, SkeletonPose& local,
                        const SkeletonPose& global, SkeletonPose& work);

// Convert between the rotation of a node and that of its joint frame.
float4 AxesFrameFromNode(const Human& human, int32_t node, const float4& rotation);
float4 NodeFromAxesFrame(const Human& human, int32_t node, const float4& rotation);

} // namespace kinetra
