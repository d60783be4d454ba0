#pragma once
#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"
#include "Runtime/Physics2D/Joints/JointMotor2D.h"

struct JointAngleLimit2D {
    static constexpr const char* kTypeName = "JointAngleLimit2D";
    float m_LowerAngle = 0; // degrees
    float m_UpperAngle = 359;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(m_LowerAngle, "m_LowerAngle");
        transfer.Transfer(m_UpperAngle, "m_UpperAngle");
    }
};

/// Lets the bodies turn about a common point. Limits and motor refer to the angle of body B relative to body A.
class HingeJoint2D : public AnchoredJoint2D {
    ENGINE_CLASS(HingeJoint2D, AnchoredJoint2D, 233)
public:
    void CheckConsistency() override;

private:
    void Create() override;

    bool m_UseMotor = false;
    JointMotor2D m_Motor;
    bool m_UseLimits = false;
    JointAngleLimit2D m_AngleLimits;
};
