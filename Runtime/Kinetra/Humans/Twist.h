#pragma once
#include "Runtime/Kinetra/Humans/Human.h"

// Moves twist between two segments of a limb, so that the skin does not wring at one joint. The lower segment keeps its
// global rotation, and no bone changes its direction. `work` is a scratch pose of the human skeleton.
namespace kinetra {

/// Shares the twist of all four limbs out by the human's twist factors.
void HumanTwistSolve(const Human& human, SkeletonPose& local, SkeletonPose& work);

/// The bone keeps this share of its twist, and its child gets the rest.
void DistributeTwist(const Human& human, SkeletonPose& local, SkeletonPose& work, int bone, int child, float factor);

/// The end bone's twist about the mid bone goes to the mid bone: wrists and ankles can't twist.
void TransferTwistToParent(const Human& human, SkeletonPose& local, SkeletonPose& work, int midBone, int endBone);

} // namespace kinetra
