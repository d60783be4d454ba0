#pragma once
#include "Platform/Physics/Joint.h"
#include "Runtime/Core/MetaFlags.h"
#include "Runtime/Physics/KitConversion.h"

/// The stored limit of a distance or an angle. With a spring of 0 it is hard.
struct SoftJointLimit {
    static constexpr const char* kTypeName = "SoftJointLimit";
    float limit = 0; // degrees or metres
    float bounciness = 0;
    float spring = 0;
    float damper = 0;

    PhysicsKit::JointLimit AsDistance() const { return {limit, bounciness, spring, damper}; }
    PhysicsKit::JointLimit AsAngle() const { return {ToKitAngle(limit), bounciness, spring, damper}; }

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(limit, "limit", kBasicField);
        transfer.Transfer(bounciness, "bounciness", kBasicField);
        transfer.Transfer(spring, "spring", kBasicField);
        transfer.Transfer(damper, "damper", kBasicField);
    }
};

/// The angular limits of joints with six degrees of freedom.
struct AngularJointLimits {
    SoftJointLimit lowTwist, highTwist; // in either order
    SoftJointLimit swing1, swing2;

    void CopyTo(PhysicsKit::D6JointDesc& joint) const {
        joint.twistLow = lowTwist.AsAngle();
        joint.twistHigh = highTwist.AsAngle();
        if (joint.twistLow.value > joint.twistHigh.value) std::swap(joint.twistLow, joint.twistHigh);
        joint.swing1Limit = swing1.AsAngle();
        joint.swing2Limit = swing2.AsAngle();
    }
};
