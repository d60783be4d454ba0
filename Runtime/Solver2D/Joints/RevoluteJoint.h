#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct RevoluteJointDef : JointDefOf<JointType::Revolute> {
    Vec2 localAnchorA, localAnchorB;
    float referenceAngle = 0;
    bool enableLimit = false;
    float lowerAngle = 0, upperAngle = 0;
    bool enableMotor = false;
    float motorSpeed = 0, maxMotorTorque = 0;
};

/// A hinge: the anchors stay together. Its angle is that of body B less that of body A and the reference angle.
class RevoluteJoint final : public AnchoredJoint<RevoluteJointDef> {
public:
    using AnchoredJoint::AnchoredJoint;
    Vec2 GetReactionForce(float inv_dt) const override;
    float GetReactionTorque(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;
    bool SolvePositionConstraints(const SolverData& data) override;
    Limit GetLimit() const;

    LimitedBlock m_Block; // rows: the anchors' offset in x and in y, and the relative angle
    RowConstraint m_Motor;
};

} // namespace Solver2D
