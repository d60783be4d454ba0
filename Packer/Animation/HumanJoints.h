#pragma once
#include "Runtime/Kinetra/Humans/Human.h"

// The joints of an ordinary body, for a rig in a T-pose that faces +Z. The rotations are the global ones, at rest, of
// the bone's node and of its parent.

kinetra::Axes MakeHumanJoint(int bone, const kinetra::float4& rotation, const kinetra::float4& parentRotation);
kinetra::Axes MakeFingerJoint(int finger, bool isLeft, const kinetra::float4& rotation,
                              const kinetra::float4& parentRotation);
