#pragma once
#include "Runtime/Core/MetaFlags.h"

/// Of a hinge, and of a wheel's suspension.
struct JointSpring {
    static constexpr const char* kTypeName = "JointSpring";
    float spring = 0;
    float damper = 0;
    float targetPosition = 0; // degrees; of a wheel, the part of its travel by which it rests compressed

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(spring, "spring", kBasicField);
        transfer.Transfer(damper, "damper", kBasicField);
        transfer.Transfer(targetPosition, "targetPosition", kBasicField);
    }
};
