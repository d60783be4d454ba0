#pragma once
#include "Runtime/Math/Quaternion.h"

/// What an animator offers to the bodies of its game object, with kOnAnimatorMoveBuiltin. It moves the transform itself
/// only when none of them took the motion.
struct RootMotionData {
    Vector3f deltaPosition;     // in the world
    Quaternionf targetRotation; // likewise
    float gravityWeight = 0;    // 0: the animation says how high it goes; 1: physics does
    bool didApply = false;
};
