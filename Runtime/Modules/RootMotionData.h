#pragma once
#include "Runtime/Math/Quaternion.h"

/// Root motion that an animator offers to the physics bodies of its game object, with kOnAnimatorMoveBuiltin. The
/// animator moves the transform itself if no body has applied the motion.
struct RootMotionData {
    Vector3f deltaPosition;     // in world space
    Quaternionf targetRotation; // in world space
    float gravityWeight = 0;    // 0: the animation controls the height; 1: physics does
    bool didApply = false;      // set by the body that applied the motion
};
