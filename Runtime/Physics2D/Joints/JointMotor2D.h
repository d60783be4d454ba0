#pragma once
#include "Runtime/Physics2D/SettingRanges.h"

struct JointMotor2D {
    static constexpr const char* kTypeName = "JointMotor2D";
    float m_MotorSpeed = 0;            // degrees per second
    float m_MaximumMotorForce = 10000; // a force for a slider, a torque for a hinge or a wheel

    void CheckConsistency() {
        ClampJointValue2D(m_MotorSpeed);
        ClampJointValue2D(m_MaximumMotorForce, 0);
    }
    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(m_MotorSpeed, "m_MotorSpeed");
        transfer.Transfer(m_MaximumMotorForce, "m_MaximumMotorForce");
    }
};
