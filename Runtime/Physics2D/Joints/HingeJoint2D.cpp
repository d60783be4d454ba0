#include "Runtime/Physics2D/Joints/HingeJoint2D.h"
#include "Runtime/Solver2D/Joints/RevoluteJoint.h"
#include "Runtime/Transfer/Transfer.h"

using Solver2D::radiansPerDegree;

template <class Kind> void HingeJoint2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_UseMotor, "m_UseMotor");
    transfer.Align();
    transfer.Transfer(m_Motor, "m_Motor");
    transfer.Transfer(m_UseLimits, "m_UseLimits");
    transfer.Align();
    transfer.Transfer(m_AngleLimits, "m_AngleLimits");
}
IMPLEMENT_TRANSFER(HingeJoint2D)

void HingeJoint2D::CheckConsistency() {
    Super::CheckConsistency();
    m_Motor.CheckConsistency();
    ClampJointValue2D(m_AngleLimits.m_LowerAngle);
    ClampJointValue2D(m_AngleLimits.m_UpperAngle);
}

void HingeJoint2D::Create() {
    Solver2D::RevoluteJointDef hinge;
    hinge.referenceAngle = GetReferenceAngle();
    hinge.enableLimit = m_UseLimits;
    hinge.lowerAngle = m_AngleLimits.m_LowerAngle * radiansPerDegree;
    hinge.upperAngle = m_AngleLimits.m_UpperAngle * radiansPerDegree;
    if (hinge.lowerAngle > hinge.upperAngle) std::swap(hinge.lowerAngle, hinge.upperAngle);
    hinge.enableMotor = m_UseMotor;
    hinge.motorSpeed = m_Motor.m_MotorSpeed * radiansPerDegree;
    hinge.maxMotorTorque = m_Motor.m_MaximumMotorForce;
    CreateAnchored(hinge, {hinge.lowerAngle, hinge.upperAngle, hinge.motorSpeed, hinge.maxMotorTorque});
}
