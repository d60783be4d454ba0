/*
 * Brakes sliding with a motor at the anchors and turning with a separate row. Initialization sets
 * both up before the iterations, and no position correction is added.
 */
#include "Runtime/Solver2D/Joints/FrictionJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

void FrictionJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    // Without a bias the motor aims at zero relative velocity.
    m_Linear.Prepare(m_Bodies, GetArms(data));
    m_Linear.WarmStart(m_Bodies, data);
    m_Angular.Prepare(m_Bodies, Row::Turning());
    m_Angular.WarmStart(m_Bodies, data);
}

void FrictionJoint::SolveVelocityConstraints(const SolverData& data) {
    // Limits become impulses: a maxTorque of 10 at 0.02 s allows 0.2 either way, accumulated over
    // all iterations.
    m_Angular.SolveAsMotor(m_Bodies, data, m_Def.maxTorque);
    m_Linear.Solve(m_Bodies, data, m_Def.maxForce);
}

Vec2 FrictionJoint::GetReactionForce(float inv_dt) const { return inv_dt * m_Linear.impulse; }
float FrictionJoint::GetReactionTorque(float inv_dt) const { return inv_dt * m_Angular.impulse; }

void FrictionJoint::Dump() const {
    JointDump dump(*this, "FrictionJointDef");
    dump.Field("localAnchorA", m_Def.localAnchorA);
    dump.Field("localAnchorB", m_Def.localAnchorB);
    dump.Field("maxForce", m_Def.maxForce);
    dump.Field("maxTorque", m_Def.maxTorque);
}

} // namespace Solver2D
