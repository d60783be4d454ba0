#include "Runtime/Solver2D/Joints/PulleyJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"

namespace Solver2D {

static constexpr float kShortestStrand = 10 * linearSlop; // a shorter one has no direction

PulleyJoint::Rope PulleyJoint::Measure(const SolverData& data) const {
    Rope rope;
    float response = 0;
    auto addStrand = [&](const SolverBody& body, Vec2 localAnchor, Vec2 groundAnchor, float ratio) {
        const Position& position = data.positions[body.index];
        const Vec2 arm = body.GetArm(position, localAnchor);
        const Vec2 strand = position.c + arm - groundAnchor;
        const float length = Magnitude(strand);
        const Vec2 direction = length > kShortestStrand ? strand / length : Vec2();
        const float lever = ratio * Cross(arm, direction);
        rope.length += ratio * length;
        response += ratio * ratio * body.invMass + body.invI * lever * lever;
        return Strand{direction, -ratio * direction, -lever};
    };
    rope.a = addStrand(m_Bodies.a, m_Def.localAnchorA, m_Def.groundAnchorA, 1);
    rope.b = addStrand(m_Bodies.b, m_Def.localAnchorB, m_Def.groundAnchorB, m_Def.ratio);
    rope.mass = InverseOrZero(response);
    return rope;
}

void PulleyJoint::Pull(auto* states, const Rope& rope, float impulse) const {
    m_Bodies.a.Apply(states[m_Bodies.a.index], impulse * rope.a.linear, impulse * rope.a.angular);
    m_Bodies.b.Apply(states[m_Bodies.b.index], impulse * rope.b.linear, impulse * rope.b.angular);
}

void PulleyJoint::InitVelocityConstraints(const SolverData& data) {
    LoadBodies();
    m_Rope = Measure(data);
    m_Impulse *= data.step.GetWarmStartScale();
    Pull(data.velocities, m_Rope, m_Impulse);
}

void PulleyJoint::SolveVelocityConstraints(const SolverData& data) {
    auto getShortening = [&](const SolverBody& body, const Strand& strand) {
        const Velocity& velocity = data.velocities[body.index];
        return Dot(strand.linear, velocity.v) + strand.angular * velocity.w;
    };
    const float change = -m_Rope.mass * (getShortening(m_Bodies.a, m_Rope.a) + getShortening(m_Bodies.b, m_Rope.b));
    m_Impulse += change;
    Pull(data.velocities, m_Rope, change);
}

bool PulleyJoint::SolvePositionConstraints(const SolverData& data) {
    const Rope rope = Measure(data);
    const float stretch = rope.length - (m_Def.lengthA + m_Def.ratio * m_Def.lengthB);
    Pull(data.positions, rope, rope.mass * stretch);
    return std::abs(stretch) < linearSlop;
}

Vec2 PulleyJoint::GetReactionForce(float inv_dt) const { return inv_dt * m_Impulse * m_Rope.b.direction; }

void PulleyJoint::ShiftOrigin(Vec2 newOrigin) {
    m_Def.groundAnchorA -= newOrigin;
    m_Def.groundAnchorB -= newOrigin;
}

void PulleyJoint::Dump() const {
    JointDump dump(*this, "PulleyJointDef");
    dump.Field("groundAnchorA", m_Def.groundAnchorA);
    dump.Field("groundAnchorB", m_Def.groundAnchorB);
    dump.Field("localAnchorA", m_Def.localAnchorA);
    dump.Field("localAnchorB", m_Def.localAnchorB);
    dump.Field("lengthA", m_Def.lengthA);
    dump.Field("lengthB", m_Def.lengthB);
    dump.Field("ratio", m_Def.ratio);
}

} // namespace Solver2D
