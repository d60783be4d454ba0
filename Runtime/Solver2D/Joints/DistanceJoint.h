#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct DistanceJointDef : JointDefOf<JointType::Distance> {
    Vec2 localAnchorA, localAnchorB;
    float length = 1;
    float frequencyHz = 0, dampingRatio = 0;
};

/// Keeps the anchors a length apart: a rod, or with a frequency a spring.
class DistanceJoint final : public AnchoredJoint<DistanceJointDef> {
public:
    using AnchoredJoint::AnchoredJoint;
    Vec2 GetReactionForce(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;
    bool SolvePositionConstraints(const SolverData& data) override;

    RowConstraint m_Rod;
};

} // namespace Solver2D
