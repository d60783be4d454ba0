#include "Runtime/Solver2D/Joints/PrismaticJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

PrismaticJoint::PrismaticJoint(const PrismaticJointDef& definition) : AnchoredJoint(definition) {
    m_Def.localAxisA = Normalized(m_Def.localAxisA);
}

Limit PrismaticJoint::GetLimit() const { return {m_Def.lowerTranslation, m_Def.upperTranslation, linearSlop}; }

/// Sets the block's rows, mass and state for the present positions, and returns the value of each row.
Vec3 PrismaticJoint::Measure(const SolverData& data, LimitedBlock& block) const {
    const Arms arms = GetArms(data);
    const Vec2 axis = m_Bodies.GetRotationOfA(data).Apply(m_Def.localAxisA);
    const float translation = Dot(axis, arms.offset);
    block.x = arms.AlongAxisOfA(LeftPerpendicular(axis));
    block.y = Row::Turning();
    block.z = arms.AlongAxisOfA(axis);
    block.K = m_Bodies.GetResponse(block.x, block.y, block.z);
    if (!m_Bodies.CanTurn()) block.K.ey.y = 1; // a 0 would make the whole block singular
    block.SetState(m_Def.enableLimit ? GetLimit().GetState(translation) : LimitState::Inactive);
    return {Dot(block.x.linear, arms.offset), m_Bodies.GetAngle(data) - m_Def.referenceAngle, translation};
}

void PrismaticJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    Measure(data, m_Block);
    m_Block.WarmStart(m_Bodies, data);
    m_Motor.Prepare(m_Bodies, m_Block.z, -m_Def.motorSpeed);
    m_Motor.WarmStart(m_Bodies, data);
}

void PrismaticJoint::SolveVelocityConstraints(const SolverData& data) {
    if (m_Def.enableMotor && m_Block.state != LimitState::Equal)
        m_Motor.SolveAsMotor(m_Bodies, data, m_Def.maxMotorForce);
    m_Block.Solve(m_Bodies, data);
}

bool PrismaticJoint::SolvePositionConstraints(const SolverData& data) {
    LimitedBlock block;
    const auto [across, angle, translation] = Measure(data, block);
    float linearError = std::abs(across);
    if (block.state == LimitState::Inactive) {
        const Vec2 impulse = block.K.Solve22({-across, -angle});
        m_Bodies.Shift(data, block.Combine({impulse.x, impulse.y, 0}));
    } else {
        const float correction = GetLimit().GetCorrection(block.state, translation, data.tuning.maxLinearCorrection);
        m_Bodies.Shift(data, block.Combine(block.K.Solve33({-across, -angle, -correction})));
        linearError = std::max(linearError, GetLimit().GetError(block.state, translation));
    }
    return linearError <= linearSlop && std::abs(angle) <= angularSlop;
}

Vec2 PrismaticJoint::GetReactionForce(float inv_dt) const {
    return inv_dt * (m_Block.impulse.x * m_Block.x.linear + (m_Motor.impulse + m_Block.impulse.z) * m_Block.z.linear);
}
float PrismaticJoint::GetReactionTorque(float inv_dt) const { return inv_dt * m_Block.impulse.y; }

void PrismaticJoint::Dump() const {
    JointDump dump(*this, "PrismaticJointDef");
    dump.Field("localAnchorA", m_Def.localAnchorA);
    dump.Field("localAnchorB", m_Def.localAnchorB);
    dump.Field("localAxisA", m_Def.localAxisA);
    dump.Field("referenceAngle", m_Def.referenceAngle);
    dump.Field("enableLimit", m_Def.enableLimit);
    dump.Field("lowerTranslation", m_Def.lowerTranslation);
    dump.Field("upperTranslation", m_Def.upperTranslation);
    dump.Field("enableMotor", m_Def.enableMotor);
    dump.Field("motorSpeed", m_Def.motorSpeed);
    dump.Field("maxMotorForce", m_Def.maxMotorForce);
}

} // namespace Solver2D
