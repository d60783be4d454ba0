#include "Runtime/Solver2D/Joints/MotorJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

void MotorJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    const float rate = data.step.inv_dt * m_Def.correctionFactor;
    const Arms origins = m_Bodies.GetArms(data, {}, {});
    m_Linear.Prepare(m_Bodies, origins,
                     rate * (origins.offset - m_Bodies.GetRotationOfA(data).Apply(m_Def.linearOffset)));
    m_Linear.WarmStart(m_Bodies, data);
    m_Angular.Prepare(m_Bodies, Row::Turning(), rate * (m_Bodies.GetAngle(data) - m_Def.angularOffset));
    m_Angular.WarmStart(m_Bodies, data);
}

void MotorJoint::SolveVelocityConstraints(const SolverData& data) {
    m_Angular.SolveAsMotor(m_Bodies, data, m_Def.maxTorque);
    m_Linear.Solve(m_Bodies, data, m_Def.maxForce);
}

Vec2 MotorJoint::GetReactionForce(float inv_dt) const { return inv_dt * m_Linear.impulse; }
float MotorJoint::GetReactionTorque(float inv_dt) const { return inv_dt * m_Angular.impulse; }

void MotorJoint::Dump() const {
    JointDump dump(*this, "MotorJointDef");
    dump.Field("linearOffset", m_Def.linearOffset);
    dump.Field("angularOffset", m_Def.angularOffset);
    dump.Field("maxForce", m_Def.maxForce);
    dump.Field("maxTorque", m_Def.maxTorque);
    dump.Field("correctionFactor", m_Def.correctionFactor);
}

} // namespace Solver2D
