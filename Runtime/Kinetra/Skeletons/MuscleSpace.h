#pragma once
#include "Runtime/Kinetra/Skeletons/Skeleton.h"

// A joint in muscle space is three values: the twist about its X axis and the swings about Y and Z, with -1 and +1 at
// its limits. They mean the same on every body, which is what makes retargeting work.
// A node without a joint frame keeps its rotation, and reads as 0.
namespace kinetra {

void SkeletonSetDoF(const Skeleton& skeleton, SkeletonPose& local, const float4& muscles, int32_t node);
float4 SkeletonGetDoF(const Skeleton& skeleton, const SkeletonPose& local, int32_t node);

/// Turns `rotation` by the shortest arc that makes the node's bone point as it does under `reference`.
void SkeletonAlignBoneAxis(const Skeleton& skeleton, const float4& reference, float4& rotation, int32_t node);

} // namespace kinetra
