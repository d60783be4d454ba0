#include "Runtime/Solver2D/Joints/RopeJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

void RopeJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    const Arms arms = GetArms(data);
    const float distance = Magnitude(arms.offset);
    if (distance <= linearSlop) {
        m_Rope = {};
        return;
    }
    // The anchors may use up the slack within this step, and no more.
    const float slack = std::max(m_Def.maxLength - distance, 0.f);
    m_Rope.Prepare(m_Bodies, arms.Along(arms.offset / distance), -data.step.inv_dt * slack);
    m_Rope.WarmStart(m_Bodies, data);
}

void RopeJoint::SolveVelocityConstraints(const SolverData& data) { m_Rope.Solve(m_Bodies, data, -largestFloat, 0); }

bool RopeJoint::SolvePositionConstraints(const SolverData& data) {
    const Arms arms = GetArms(data);
    const float stretch = Magnitude(arms.offset) - m_Def.maxLength;
    const float correction = Clamp(stretch, 0, data.tuning.maxLinearCorrection);
    m_Bodies.Shift(data, arms.Along(Normalized(arms.offset)) * (-m_Rope.mass * correction));
    return stretch < linearSlop;
}

Vec2 RopeJoint::GetReactionForce(float inv_dt) const { return inv_dt * m_Rope.impulse * m_Rope.row.linear; }

void RopeJoint::Dump() const {
    JointDump dump(*this, "RopeJointDef");
    dump.Field("localAnchorA", m_Def.localAnchorA);
    dump.Field("localAnchorB", m_Def.localAnchorB);
    dump.Field("maxLength", m_Def.maxLength);
}

} // namespace Solver2D
