#pragma once
#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"
#include "Runtime/Physics2D/Joints/JointMotor2D.h"

struct JointSuspension2D {
    static constexpr const char* kTypeName = "JointSuspension2D";
    float m_DampingRatio = 0.7f;
    float m_Frequency = 2; // Hz
    float m_Angle = 90;    // the direction of the axis on the chassis, in degrees

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.SetVersion(2);
        transfer.Transfer(m_DampingRatio, "m_DampingRatio");
        transfer.Transfer(m_Frequency, "m_Frequency");
        transfer.Transfer(m_Angle, "m_Angle");
    }
};

/// Belongs to the chassis and connects it to the wheel, which turns freely or by a motor and moves on a sprung axis.
class WheelJoint2D : public AnchoredJoint2D {
    ENGINE_CLASS(WheelJoint2D, AnchoredJoint2D, 235)
public:
    void CheckConsistency() override;

private:
    void Create() override;

    JointSuspension2D m_Suspension;
    bool m_UseMotor = false;
    JointMotor2D m_Motor;
};
