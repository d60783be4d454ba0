#pragma once
#include "Runtime/Kinetra/Humans/Human.h"
#include "Runtime/Kinetra/Humans/HumanPose.h"

// From the pose of a skeleton to muscle space: the inverse of Retarget.h.
namespace kinetra {

/// Reads the muscles of one bone from its local rotation.
void HumanGetBoneMuscles(const Human& human, const SkeletonPose& local, int bone, HumanPose& pose);

/// Measures the body, in units of m_Scale, and the goals relative to it.
void HumanGetBodyAndGoals(const Human& human, const SkeletonPose& global, HumanPose& pose);

/// Measures the reference pose, relative to the human's root. `global` is scratch.
void HumanGetRestPose(const Human& human, SkeletonPose& global, HumanPose& pose);

} // namespace kinetra
