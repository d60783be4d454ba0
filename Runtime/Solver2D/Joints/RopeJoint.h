#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct RopeJointDef : JointDefOf<JointType::Rope> {
    Vec2 localAnchorA, localAnchorB;
    float maxLength = 0;
};

/// The anchors may come closer than a length, but get no farther apart.
class RopeJoint final : public AnchoredJoint<RopeJointDef> {
public:
    using AnchoredJoint::AnchoredJoint;
    Vec2 GetReactionForce(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;
    bool SolvePositionConstraints(const SolverData& data) override;

    RowConstraint m_Rope;
};

} // namespace Solver2D
