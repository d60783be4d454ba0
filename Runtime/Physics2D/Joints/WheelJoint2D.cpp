#include "Runtime/Physics2D/Joints/WheelJoint2D.h"
#include "Runtime/Solver2D/Joints/WheelJoint.h"
#include "Runtime/Transfer/Transfer.h"

using Solver2D::radiansPerDegree;

template <class Kind> void WheelJoint2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Suspension, "m_Suspension");
    transfer.Transfer(m_UseMotor, "m_UseMotor");
    transfer.Align();
    transfer.Transfer(m_Motor, "m_Motor");
}
IMPLEMENT_TRANSFER(WheelJoint2D)

void WheelJoint2D::CheckConsistency() {
    Super::CheckConsistency();
    ClampJointValue2D(m_Suspension.m_DampingRatio, 0, 1);
    ClampJointValue2D(m_Suspension.m_Frequency, 0);
    ClampJointValue2D(m_Suspension.m_Angle);
    m_Motor.CheckConsistency();
}

void WheelJoint2D::Create() {
    if (!m_ConnectedRigidBody.Deref()) return; // the connected body is the wheel
    Solver2D::WheelJointDef wheel;
    wheel.localAxisA = Solver2D::Rot(m_Suspension.m_Angle * radiansPerDegree).Apply({1, 0});
    wheel.enableMotor = m_UseMotor;
    wheel.motorSpeed = m_Motor.m_MotorSpeed * radiansPerDegree;
    wheel.maxMotorTorque = m_Motor.m_MaximumMotorForce;
    wheel.frequencyHz = m_Suspension.m_Frequency;
    wheel.dampingRatio = m_Suspension.m_DampingRatio;
    CreateAnchored(
        wheel, {m_Suspension.m_Angle, wheel.motorSpeed, wheel.maxMotorTorque, wheel.frequencyHz, wheel.dampingRatio});
}
