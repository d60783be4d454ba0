#include "Runtime/Physics/Joints/HingeJoint.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Physics/Joints/JointTransfer.h"
#include "Runtime/Physics/KitConversion.h"

namespace Ulmar {

template <class Kind> void HingeJoint::Transfer(Kind& transfer) {
    TransferBaseFields(transfer, Stored::AnchorsAndAxis);
    transfer.Transfer(m_UseSpring, "m_UseSpring");
    transfer.Align();
    transfer.Transfer(m_Spring, "m_Spring");
    transfer.Transfer(m_UseMotor, "m_UseMotor");
    transfer.Align();
    transfer.Transfer(m_Motor, "m_Motor");
    transfer.Transfer(m_UseLimits, "m_UseLimits");
    transfer.Align();
    transfer.Transfer(m_Limits, "m_Limits");
    TransferTrailingFields(transfer);
}
IMPLEMENT_TRANSFER(HingeJoint)

static PhysicsKit::JointLimit MakeLimit(float degrees, float bounce) {
    constexpr float kWholeTurn = 360;
    if (std::abs(degrees) > kWholeTurn)
        ReportError("Joint limits for hinge joint out of bounds. Limits need to be between -360 and 360 degrees.");
    return {.value = ToKitAngle(std::clamp(degrees, -kWholeTurn, kWholeTurn)), .restitution = bounce};
}

void HingeJoint::FillKind(PhysicsKit::JointDesc& desc) const {
    auto& joint = desc.kind.emplace<PhysicsKit::RevoluteJointDesc>();
    joint.useMotor = m_UseMotor;
    joint.motorVelocity = ToKitAngle(m_Motor.targetVelocity);
    joint.motorMaxTorque = ToKitLimit(m_Motor.force);
    joint.motorSpinsFreely = m_Motor.freeSpin != 0;

    joint.useLimits = m_UseLimits;
    joint.low = MakeLimit(m_Limits.min, m_Limits.minBounce);
    joint.high = MakeLimit(m_Limits.max, m_Limits.maxBounce);
    if (joint.low.value > joint.high.value) std::swap(joint.low, joint.high);

    joint.useSpring = m_UseSpring;
    joint.spring = {m_Spring.spring, m_Spring.damper, ToKitAngle(m_Spring.targetPosition)};
}

} // namespace Ulmar
