#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct FrictionJointDef : JointDefOf<JointType::Friction> {
    Vec2 localAnchorA, localAnchorB;
    float maxForce = 0, maxTorque = 0;
};

/// Brakes all relative motion, like the friction of a table that is seen from above.
class FrictionJoint final : public AnchoredJoint<FrictionJointDef> {
public:
    using AnchoredJoint::AnchoredJoint;
    Vec2 GetReactionForce(float inv_dt) const override;
    float GetReactionTorque(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;

    PointMotor m_Linear;
    RowConstraint m_Angular;
};

} // namespace Solver2D
