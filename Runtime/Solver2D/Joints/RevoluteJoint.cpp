#include "Runtime/Solver2D/Joints/RevoluteJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

Limit RevoluteJoint::GetLimit() const { return {m_Def.lowerAngle, m_Def.upperAngle, angularSlop}; }

void RevoluteJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    const Arms arms = GetArms(data);
    m_Block.x = arms.Along({1, 0});
    m_Block.y = arms.Along({0, 1});
    m_Block.z = Row::Turning();
    m_Block.K = m_Bodies.GetResponse(arms);
    const bool isLimited = m_Def.enableLimit && m_Bodies.CanTurn();
    const float angle = m_Bodies.GetAngle(data) - m_Def.referenceAngle;
    m_Block.SetState(isLimited ? GetLimit().GetState(angle) : LimitState::Inactive);
    m_Block.WarmStart(m_Bodies, data);

    m_Motor.Prepare(m_Bodies, Row::Turning(), -m_Def.motorSpeed);
    if (!m_Bodies.CanTurn()) m_Motor.impulse = 0;
    m_Motor.WarmStart(m_Bodies, data);
}

void RevoluteJoint::SolveVelocityConstraints(const SolverData& data) {
    if (m_Def.enableMotor && m_Block.state != LimitState::Equal)
        m_Motor.SolveAsMotor(m_Bodies, data, m_Def.maxMotorTorque);
    m_Block.Solve(m_Bodies, data);
}

bool RevoluteJoint::SolvePositionConstraints(const SolverData& data) {
    float angularError = 0;
    if (m_Block.state != LimitState::Inactive) {
        const float angle = m_Bodies.GetAngle(data) - m_Def.referenceAngle;
        const float correction = GetLimit().GetCorrection(m_Block.state, angle, data.tuning.maxAngularCorrection);
        angularError =
            m_Block.state == LimitState::Equal ? std::abs(correction) : GetLimit().GetError(m_Block.state, angle);
        m_Bodies.Shift(data, Row::Turning() * (-m_Motor.mass * correction));
    }
    const Arms arms = GetArms(data);
    m_Bodies.Shift(data, arms.Along(m_Bodies.GetResponse(arms).Solve22(-arms.offset)));
    return Magnitude(arms.offset) <= linearSlop && angularError <= angularSlop;
}

Vec2 RevoluteJoint::GetReactionForce(float inv_dt) const { return inv_dt * Vec2{m_Block.impulse.x, m_Block.impulse.y}; }
float RevoluteJoint::GetReactionTorque(float inv_dt) const { return inv_dt * m_Block.impulse.z; }

void RevoluteJoint::Dump() const {
    JointDump dump(*this, "RevoluteJointDef");
    dump.Field("localAnchorA", m_Def.localAnchorA);
    dump.Field("localAnchorB", m_Def.localAnchorB);
    dump.Field("referenceAngle", m_Def.referenceAngle);
    dump.Field("enableLimit", m_Def.enableLimit);
    dump.Field("lowerAngle", m_Def.lowerAngle);
    dump.Field("upperAngle", m_Def.upperAngle);
    dump.Field("enableMotor", m_Def.enableMotor);
    dump.Field("motorSpeed", m_Def.motorSpeed);
    dump.Field("maxMotorTorque", m_Def.maxMotorTorque);
}

} // namespace Solver2D
