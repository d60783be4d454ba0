/*
 * Holds two anchors a length apart with one row along the line between them.
 * InitVelocityConstraints must run first, since the velocity iterations and the position
 * correction both use the mass it leaves in m_Rod.
 */
#include "Runtime/Solver2D/Joints/DistanceJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

void DistanceJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    const Arms arms = GetArms(data);
    const float distance = Magnitude(arms.offset);
    // Anchors this close give no reliable direction. The zero axis makes the row's mass 0, so the
    // rod pushes nothing in this step.
    m_Rod.Prepare(m_Bodies, arms.Along(distance > linearSlop ? arms.offset / distance : Vec2()));
    if (m_Def.frequencyHz > 0)
        m_Rod.MakeSpring(distance - m_Def.length, m_Def.frequencyHz, m_Def.dampingRatio, data.step.dt);
    m_Rod.WarmStart(m_Bodies, data);
}

void DistanceJoint::SolveVelocityConstraints(const SolverData& data) { m_Rod.Solve(m_Bodies, data); }

bool DistanceJoint::SolvePositionConstraints(const SolverData& data) {
    // A spring may be stretched: correcting its length here would make it rigid.
    if (m_Def.frequencyHz > 0) return true;
    const Arms arms = GetArms(data);
    const float maxCorrection = data.tuning.maxLinearCorrection;
    const float error = Clamp(Magnitude(arms.offset) - m_Def.length, -maxCorrection, maxCorrection);
    // Too long a rod has a positive error, so the minus sign draws the anchors together.
    m_Bodies.Shift(data, arms.Along(Normalized(arms.offset)) * (-m_Rod.mass * error));
    return std::abs(error) < linearSlop;
}

Vec2 DistanceJoint::GetReactionForce(float inv_dt) const { return inv_dt * m_Rod.impulse * m_Rod.row.linear; }

void DistanceJoint::Dump() const {
    JointDump dump(*this, "DistanceJointDef");
    dump.Field("localAnchorA", m_Def.localAnchorA);
    dump.Field("localAnchorB", m_Def.localAnchorB);
    dump.Field("length", m_Def.length);
    dump.Field("frequencyHz", m_Def.frequencyHz);
    dump.Field("dampingRatio", m_Def.dampingRatio);
}

} // namespace Solver2D
