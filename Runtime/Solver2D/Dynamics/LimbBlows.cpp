// A limb, such as a sword, moves by itself on the hero who bears it. His contacts are solved with his weight, so that
// without these rules, a sword that strikes a crate from above would throw him up.
#include "Runtime/Solver2D/Dynamics/Contact.h"
#include "Runtime/Solver2D/Dynamics/ContactSolver.h"

namespace Solver2D {

/// Limits how hard a contact lifts the body that bears the limb. Instead, the limb sinks in, and isn't pushed out
/// again.
void ContactSolver::LetLimbSink(size_t index, bool isLimbA, float depth) {
    constexpr float kStampSpeed = 0.5f; // in m/s. If it is too small, heroes sink into the crates that they walk on
    constexpr float kSunkDepth = 0.05f; // in metres. If it is too small, heroes whose feet reach too low sink, too
    constexpr float kMostLift = 0.9f;   // in the hero's weight
    const Contact& contact = *m_Contacts[index];
    if (!(isLimbA ? contact.GetBodyA() : contact.GetBodyB()).IsBorne()) return;
    ContactVelocityConstraint& constraint = m_VelocityConstraints[index];
    const SolverBody& hero = isLimbA ? constraint.bodies.a : constraint.bodies.b;
    const Vec2 arm = isLimbA ? constraint.points[0].rA : constraint.points[0].rB;
    const Vec2 push = isLimbA ? -constraint.normal : constraint.normal; // on the hero
    const float gravity = Magnitude(m_Gravity), lift = -Dot(push, m_Gravity);
    if (lift <= gravity / 2) return; // what the limb bears or holds needs its friction
    if (depth < kSunkDepth && -Dot(hero.own.At(arm), push) <= kStampSpeed) return;
    constraint.friction = 0;
    constraint.pointCount = 1;
    constraint.maxNormalImpulse = kMostLift * InverseOrZero(hero.invMass) * gravity * gravity / lift * m_Data.step.dt;
    m_PositionConstraints[index].manifold.pointCount = 0;
    Strike(constraint, isLimbA);
}

/// Gives what the limb strikes the whole blow, as if it were in the air.
void ContactSolver::Strike(const ContactVelocityConstraint& constraint, bool isLimbA) {
    const VelocityConstraintPoint& point = constraint.points[0];
    if (point.normalImpulse > 0) return; // it has taken the blow in the last step
    const auto& [hero, struck] = isLimbA ? constraint.bodies : BodyPair{constraint.bodies.b, constraint.bodies.a};
    const Vec2 arm = isLimbA ? point.rA : point.rB, struckArm = isLimbA ? point.rB : point.rA;
    const Vec2 push = isLimbA ? -constraint.normal : constraint.normal; // on the hero
    const float approach =
        Dot(push, struck.GetVelocity(m_Data.velocities).At(struckArm) - hero.GetVelocity(m_Data.velocities).At(arm));
    if (approach <= 0) return;
    const Vec2 blow = -approach * point.normalMass * push;
    struck.Apply(m_Data.velocities[struck.index], blow, Cross(struckArm, blow));
}

} // namespace Solver2D
