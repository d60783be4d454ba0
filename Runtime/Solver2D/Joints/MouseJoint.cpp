#include "Runtime/Solver2D/Joints/MouseJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

static constexpr float kSpinDamping = 0.98f; // per step: a body that hangs from one point would swing for ever

MouseJoint::MouseJoint(const MouseJointDef& definition)
    : Joint(definition),
      m_Def(definition),
      m_LocalAnchorB(GetBodyB().GetTransform().ApplyInverse(definition.target)) {}

void MouseJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    m_Bodies.a.invMass = m_Bodies.a.invI = 0;
    const SolverBody& body = m_Bodies.b;
    const Position& position = data.positions[body.index];
    const Vec2 arm = body.GetArm(position, m_LocalAnchorB);
    const Vec2 offset = position.c + arm - m_Def.target;
    const Softness softness(GetBodyB().GetMass(), m_Def.frequencyHz, m_Def.dampingRatio, data.step.dt);
    m_Spring.Prepare(m_Bodies, {{}, arm, offset}, softness.stiffness * offset, softness.gamma);
    data.velocities[body.index].w *= kSpinDamping;
    m_Spring.WarmStart(m_Bodies, data);
}

void MouseJoint::SolveVelocityConstraints(const SolverData& data) {
    const Vec2 velocity = data.velocities[m_Bodies.b.index].At(m_Spring.arms.b);
    m_Bodies.Push(data, m_Spring.Accumulate(velocity, data.step.dt * m_Def.maxForce));
}

Vec2 MouseJoint::GetReactionForce(float inv_dt) const { return inv_dt * m_Spring.impulse; }

void MouseJoint::Dump() const { Log("Mouse joint dumping is not supported.\n"); }

} // namespace Solver2D
