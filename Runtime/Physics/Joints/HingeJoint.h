#pragma once
#include "Runtime/Physics/JointSpring.h"
#include "Runtime/Physics/Joints/Joint.h"

struct JointMotor {
    static constexpr const char* kTypeName = "JointMotor";
    float targetVelocity = 0; // degrees a second
    float force = 0;
    int freeSpin = 0; // not 0: it never brakes

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(targetVelocity, "targetVelocity", kBasicField);
        transfer.Transfer(force, "force");
        transfer.Transfer(freeSpin, "freeSpin", kShownAsCheckBox);
    }
};

struct JointLimits {
    static constexpr const char* kTypeName = "JointLimits";
    float min = 0, max = 0; // degrees
    float minBounce = 0, maxBounce = 0;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(min, "min", kBasicField);
        transfer.Transfer(max, "max", kBasicField);
        transfer.Transfer(minBounce, "minBounce", kBasicField);
        transfer.Transfer(maxBounce, "maxBounce", kBasicField);
    }
};

namespace Ulmar {

/// Lets the body turn about the joint's axis. Angles count from where it stood when the joint was created.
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
