#pragma once
#include "Runtime/Kinetra/Humans/Human.h"
#include "Runtime/Kinetra/Humans/HumanPose.h"

// The way back from a skeleton to muscle space.
namespace kinetra {

/// Reads the muscles that turn one bone, other than the hips, as it is. One without a joint frame reads as 0.
void HumanGetBoneMuscles(const Human& human, const SkeletonPose& local, int bone, HumanPose& pose);

/// Measures the body, in units of m_Scale, and the goals relative to it.
void HumanGetBodyAndGoals(const Human& human, const SkeletonPose& global, HumanPose& pose);

/// How the human stands at rest, relative to its root. `global` is scratch.
void HumanGetRestPose(const Human& human, SkeletonPose& global, HumanPose& pose);

} // namespace kinetra
