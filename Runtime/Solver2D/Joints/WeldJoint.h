#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct WeldJointDef : JointDefOf<JointType::Weld> {
    Vec2 localAnchorA, localAnchorB;
    float referenceAngle = 0;
    float frequencyHz = 0, dampingRatio = 0;
};

/// Holds the anchors together, and the relative angle too: rigidly, or with a frequency by a spring.
class WeldJoint final : public AnchoredJoint<WeldJointDef> {
public:
    using AnchoredJoint::AnchoredJoint;
    Vec2 GetReactionForce(float inv_dt) const override;
    float GetReactionTorque(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;
    bool SolvePositionConstraints(const SolverData& data) override;
    bool HasRigidAngle() const;
    Mat33 GetMass(const Arms& arms) const;

    Arms m_Arms;
    Mat33 m_Mass; // effective mass of the offset in x and y, and of a rigid angle
    Vec3 m_Impulse;
    RowConstraint m_Spring;
};

} // namespace Solver2D
