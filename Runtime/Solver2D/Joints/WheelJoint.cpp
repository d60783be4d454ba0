#include "Runtime/Solver2D/Joints/WheelJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

void WheelJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    const Arms arms = GetArms(data);
    const Vec2 axis = m_Bodies.GetRotationOfA(data).Apply(m_Def.localAxisA);
    m_Line.Prepare(m_Bodies, arms.AlongAxisOfA(LeftPerpendicular(axis)));
    m_Motor.Prepare(m_Bodies, Row::Turning(), -m_Def.motorSpeed);
    if (m_Def.frequencyHz > 0) {
        m_Spring.Prepare(m_Bodies, arms.AlongAxisOfA(axis));
        m_Spring.MakeSpring(Dot(axis, arms.offset), m_Def.frequencyHz, m_Def.dampingRatio, data.step.dt);
    }
    for (RowConstraint* constraint : {&m_Line, &m_Spring, &m_Motor}) constraint->WarmStart(m_Bodies, data);
}

void WheelJoint::SolveVelocityConstraints(const SolverData& data) {
    if (m_Def.frequencyHz > 0) m_Spring.Solve(m_Bodies, data);
    if (m_Def.enableMotor) m_Motor.SolveAsMotor(m_Bodies, data, m_Def.maxMotorTorque);
    m_Line.Solve(m_Bodies, data);
}

bool WheelJoint::SolvePositionConstraints(const SolverData& data) {
    const Arms arms = GetArms(data);
    const Vec2 across = m_Bodies.GetRotationOfA(data).Apply(LeftPerpendicular(m_Def.localAxisA));
    const float error = Dot(across, arms.offset);
    m_Bodies.Shift(data, arms.AlongAxisOfA(across) * (-m_Line.mass * error));
    return std::abs(error) <= linearSlop;
}

Vec2 WheelJoint::GetReactionForce(float inv_dt) const {
    return inv_dt * (m_Line.impulse * m_Line.row.linear + m_Spring.impulse * m_Spring.row.linear);
}
float WheelJoint::GetReactionTorque(float inv_dt) const { return inv_dt * m_Motor.impulse; }

void WheelJoint::Dump() const {
    JointDump dump(*this, "WheelJointDef");
    dump.Field("localAnchorA", m_Def.localAnchorA);
    dump.Field("localAnchorB", m_Def.localAnchorB);
    dump.Field("localAxisA", m_Def.localAxisA);
    dump.Field("enableMotor", m_Def.enableMotor);
    dump.Field("motorSpeed", m_Def.motorSpeed);
    dump.Field("maxMotorTorque", m_Def.maxMotorTorque);
    dump.Field("frequencyHz", m_Def.frequencyHz);
    dump.Field("dampingRatio", m_Def.dampingRatio);
}

} // namespace Solver2D
