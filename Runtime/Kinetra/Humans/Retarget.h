#pragma once
#include "Runtime/Kinetra/Humans/Human.h"
#include "Runtime/Kinetra/Humans/HumanPose.h"

// From a pose in muscle space to the local pose of one human's skeleton. Muscles turn the bones; the hips are then
// placed so that the skeleton's centre of mass and orientation are those of the pose's body.
namespace kinetra {

/// outPose gets the pose at the human's size and under rootX, with the foot goals moved from the soles to the ankles:
/// the space that IK works in. With a musclePose, that one gives the goals and the bones' rotations, and `pose` only
/// places the body. outPose may be `pose`. The global pose is scratch.
void HumanPoseToSkeleton(const Human& human, const HumanPose& pose, const HumanPose* musclePose, const xform& rootX,
                         HumanPose& outPose, SkeletonPose& local, SkeletonPose& global);

/// Moves the muscles of an absent neck, chest or shoulder onto the bone next to it.
void HumanFoldMissingBones(const Human& human, HumanPose& pose);

/// Sets the local rotation of every bone but the hips, and of the fingers.
void HumanSetBoneRotations(const Human& human, const HumanPose& pose, SkeletonPose& local);

float4 HumanCenterOfMass(const Human& human, const SkeletonPose& global);
/// Measured from the rectangle of the hip and shoulder joints, relative to the human's reference pose.
float4 HumanBodyOrientation(const Human& human, const SkeletonPose& global);

} // namespace kinetra
