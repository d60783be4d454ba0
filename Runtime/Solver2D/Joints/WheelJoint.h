#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct WheelJointDef : JointDefOf<JointType::Wheel> {
    Vec2 localAnchorA, localAnchorB;
    Vec2 localAxisA{1, 0}; // a unit vector
    bool enableMotor = false;
    float maxMotorTorque = 0, motorSpeed = 0;
    float frequencyHz = 0, dampingRatio = 0; // at a frequency of 0 the wheel slides freely
};

/// Anchor B stays on the line through anchor A along the axis, on a spring; body B turns freely or by a motor.
class WheelJoint final : public AnchoredJoint<WheelJointDef> {
public:
    using AnchoredJoint::AnchoredJoint;
    Vec2 GetReactionForce(float inv_dt) const override;
    float GetReactionTorque(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;
    bool SolvePositionConstraints(const SolverData& data) override;

    RowConstraint m_Line, m_Spring, m_Motor;
};

} // namespace Solver2D
