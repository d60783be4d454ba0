#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct MotorJointDef : JointDefOf<JointType::Motor> {
    Vec2 linearOffset; // in body A's coordinates
    float angularOffset = 0;
    float maxForce = 1, maxTorque = 1;
    float correctionFactor = 0.3f; // the share of the error that a step is to remove
};

/// Drives body B's origin to a pose relative to body A's, with a limited force and torque.
class MotorJoint final : public Joint {
public:
    using Definition = MotorJointDef;
    explicit MotorJoint(const MotorJointDef& definition) : Joint(definition), m_Def(definition) {}

    Vec2 GetAnchorA() const override { return GetBodyA().GetPosition(); }
    Vec2 GetAnchorB() const override { return GetBodyB().GetPosition(); }
    Vec2 GetReactionForce(float inv_dt) const override;
    float GetReactionTorque(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;

    MotorJointDef m_Def;
    PointMotor m_Linear;
    RowConstraint m_Angular;
};

} // namespace Solver2D
