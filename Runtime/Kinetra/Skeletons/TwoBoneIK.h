#pragma once
#include "Runtime/Kinetra/Skeletons/Skeleton.h"

// Analytic inverse kinematics of a limb, by the law of cosines. The goal is a position in the space of the global pose,
// which must be valid from the root down to the limb's end. The result is in the local pose; the global pose is
// scratch.
namespace kinetra {

/// A node, its child and its grandchild: hip, knee and ankle.
struct Limb {
    int32_t upper, middle, end;
};

/// Lengthens the limb by up to `amount` of its length, easing in as the goal nears the end of its reach, so that the
/// middle joint does not snap straight.
void TwoBoneStretch(Limb limb, const float4& goal, float amount, SkeletonPose& local, const SkeletonPose& global);

/// Bends the middle joint and aims the upper one. A goal out of reach straightens the limb towards it.
void TwoBoneIK(const Skeleton& skeleton, Limb limb, const float4& goal, SkeletonPose& local, SkeletonPose& global,
               float weight);

} // namespace kinetra
