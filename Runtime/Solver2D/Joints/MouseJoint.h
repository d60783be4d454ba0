#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct MouseJointDef : JointDefOf<JointType::Mouse> {
    Vec2 target; // in world coordinates
    float maxForce = 0;
    float frequencyHz = 5, dampingRatio = 0.7f;
};

/// A spring between the target and the point of body B that lay there when the joint was created. Body A is
/// not involved.
class MouseJoint final : public Joint {
public:
    using Definition = MouseJointDef;
    explicit MouseJoint(const MouseJointDef& definition);

    Vec2 GetAnchorA() const override { return m_Def.target; }
    Vec2 GetAnchorB() const override { return GetBodyB().GetTransform().Apply(m_LocalAnchorB); }
    void ShiftOrigin(Vec2 newOrigin) override { m_Def.target -= newOrigin; }
    Vec2 GetReactionForce(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;

    MouseJointDef m_Def;
    Vec2 m_LocalAnchorB;
    PointMotor m_Spring;
};

} // namespace Solver2D
