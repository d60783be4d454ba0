#include "Runtime/Solver2D/Joints/WeldJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

/// Between two bodies that can't turn, the angle's row would make the whole block singular.
bool WeldJoint::HasRigidAngle() const { return m_Def.frequencyHz <= 0 && m_Bodies.CanTurn(); }

Mat33 WeldJoint::GetMass(const Arms& arms) const {
    const Mat33 response = m_Bodies.GetResponse(arms);
    return HasRigidAngle() ? response.GetSymInverse33() : response.GetInverse22();
}

static Row ToRow(const Arms& arms, const Vec3& impulse) {
    return arms.Along({impulse.x, impulse.y}) + Row::Turning() * impulse.z;
}

void WeldJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    m_Arms = GetArms(data);
    m_Mass = GetMass(m_Arms);
    m_Impulse *= data.step.GetWarmStartScale();
    m_Bodies.Push(data, ToRow(m_Arms, m_Impulse));
    if (m_Def.frequencyHz > 0) {
        m_Spring.Prepare(m_Bodies, Row::Turning());
        m_Spring.MakeSpring(m_Bodies.GetAngle(data) - m_Def.referenceAngle, m_Def.frequencyHz, m_Def.dampingRatio,
                            data.step.dt);
        m_Spring.WarmStart(m_Bodies, data);
    }
}

void WeldJoint::SolveVelocityConstraints(const SolverData& data) {
    if (m_Def.frequencyHz > 0) m_Spring.Solve(m_Bodies, data);
    const Vec2 velocity = m_Bodies.GetVelocity(data, m_Arms);
    const Vec3 change = -(m_Mass * Vec3{velocity.x, velocity.y, m_Bodies.GetSpeed(data, Row::Turning())});
    m_Impulse += change;
    m_Bodies.Push(data, ToRow(m_Arms, change));
}

bool WeldJoint::SolvePositionConstraints(const SolverData& data) {
    const Arms arms = GetArms(data);
    const float angle = HasRigidAngle() ? m_Bodies.GetAngle(data) - m_Def.referenceAngle : 0;
    m_Bodies.Shift(data, ToRow(arms, -(GetMass(arms) * Vec3{arms.offset.x, arms.offset.y, angle})));
    return Magnitude(arms.offset) <= linearSlop && std::abs(angle) <= angularSlop;
}

Vec2 WeldJoint::GetReactionForce(float inv_dt) const { return inv_dt * Vec2{m_Impulse.x, m_Impulse.y}; }
float WeldJoint::GetReactionTorque(float inv_dt) const { return inv_dt * (m_Impulse.z + m_Spring.impulse); }

void WeldJoint::Dump() const {
    JointDump dump(*this, "WeldJointDef");
    dump.Field("localAnchorA", m_Def.localAnchorA);
    dump.Field("localAnchorB", m_Def.localAnchorB);
    dump.Field("referenceAngle", m_Def.referenceAngle);
    dump.Field("frequencyHz", m_Def.frequencyHz);
    dump.Field("dampingRatio", m_Def.dampingRatio);
}

} // namespace Solver2D
