#pragma once
#include "Runtime/Physics/JointSpring.h"
#include "Runtime/Physics/Joints/Joint.h"

/// The stored motor of a hinge.
struct JointMotor {
    static constexpr const char* kTypeName = "JointMotor";
    float targetVelocity = 0; // degrees a second
    float force = 0;          // the largest torque, in Nm
    int freeSpin = 0;         // other values than 0: the motor accelerates, but never brakes

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(targetVelocity, "targetVelocity", kBasicField);
        transfer.Transfer(force, "force");
        transfer.Transfer(freeSpin, "freeSpin", kShownAsCheckBox);
    }
};

/// The stored limits of a hinge, in either order.
struct JointLimits {
    static constexpr const char* kTypeName = "JointLimits";
    float min = 0, max = 0;             // degrees
    float minBounce = 0, maxBounce = 0; // 0 to 1

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(min, "min", kBasicField);
        transfer.Transfer(max, "max", kBasicField);
        transfer.Transfer(minBounce, "minBounce", kBasicField);
        transfer.Transfer(maxBounce, "maxBounce", kBasicField);
    }
};

namespace Ulmar {

/// Lets the body turn about the joint's axis. The angle is 0 in the pose in which the joint was created.
class HingeJoint : public Joint {
    ENGINE_CLASS(HingeJoint, Joint, 59)
private:
    void FillKind(PhysicsKit::JointDesc& desc) const override;

    bool m_UseSpring = false;
    bool m_UseMotor = false;
    bool m_UseLimits = false;
    JointSpring m_Spring;
    JointMotor m_Motor;
    JointLimits m_Limits;
};

} // namespace Ulmar
