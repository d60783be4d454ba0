#pragma once
#include "Runtime/Core/MetaFlags.h"

/// The stored spring of a hinge or of a wheel's suspension.
struct JointSpring {
    static constexpr const char* kTypeName = "JointSpring";
    float spring = 0;
    float damper = 0;
    float targetPosition = 0; // degrees for a hinge; for a wheel, the compressed part of its travel at rest, 0 to 1

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(spring, "spring", kBasicField);
        transfer.Transfer(damper, "damper", kBasicField);
        transfer.Transfer(targetPosition, "targetPosition", kBasicField);
    }
};
