#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct PrismaticJointDef : JointDefOf<JointType::Prismatic> {
    Vec2 localAnchorA, localAnchorB;
    Vec2 localAxisA{1, 0}; // need not have length 1
    float referenceAngle = 0;
    bool enableLimit = false;
    float lowerTranslation = 0, upperTranslation = 0;
    bool enableMotor = false;
    float maxMotorForce = 0, motorSpeed = 0;
};

/// A slider: anchor B stays on the line through anchor A along the axis, and the bodies keep their relative angle.
class PrismaticJoint final : public AnchoredJoint<PrismaticJointDef> {
public:
    explicit PrismaticJoint(const PrismaticJointDef& definition);
    Vec2 GetReactionForce(float inv_dt) const override;
    float GetReactionTorque(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;
    bool SolvePositionConstraints(const SolverData& data) override;
    Limit GetLimit() const;
    Vec3 Measure(const SolverData& data, LimitedBlock& block) const;

    LimitedBlock m_Block; // rows: offset across the axis, relative angle, offset along the axis
    RowConstraint m_Motor;
};

} // namespace Solver2D
