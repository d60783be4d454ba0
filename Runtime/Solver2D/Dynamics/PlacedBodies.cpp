#include "Runtime/Solver2D/Dynamics/ContactSolver.h"
#include "Runtime/Solver2D/Dynamics/Island.h"
#include "Runtime/Solver2D/Joints/Joint.h"
#include <utility>

// What a script pushes or pulls by a transform comes along within one step. Otherwise crates would sink into a lift,
// and into each other, coins fall through it, and ropes stretch below a hook.
// They get no speed by it: a step sees the moves of no, one or two frames, so that a lift at an even pace would throw
// its load.

namespace Solver2D {

/// True if only riders push, whose masses then count: a raft isn't pushed back by her light crew, nor down by a stamp
/// that presses a crate onto her.
static bool OnlyRidersPush(std::span<Contact* const> contacts) {
    bool anyPushes = false;
    for (const Contact* contact : contacts) {
        if (!contact->IsPushed()) continue;
        if (!contact->GetBodyA().IsBorne() && !contact->GetBodyB().IsBorne()) return false;
        anyPushes = true;
    }
    return anyPushes;
}

static SolverBody WithUnitMass(SolverBody body) {
    if (body.invMass > 0) body.invI /= std::exchange(body.invMass, 1);
    return body;
}

/// One iteration. Returns true if the overlap that it found was small enough to stop.
static bool PushOut(ContactSolver& contactSolver, const SolverData& data, std::span<Contact* const> contacts,
                    bool weighAlike) {
    constexpr float kShare = 0.5f; // the part of an overlap that goes. With a larger one, squeezed piles jump about
    float deepest = 0;
    for (size_t i = 0; i < contacts.size(); ++i) {
        ContactPositionConstraint& constraint = contactSolver.GetPositionConstraints()[i];
        const auto& [a, b] = constraint.bodies;
        const BodyPair weighed = weighAlike ? BodyPair{WithUnitMass(a), WithUnitMass(b)} : constraint.bodies;
        const bool grips = contacts[i]->GetPlacedWay().turn != 0; // what turns has to grip, or crates slip outwards
        deepest = std::max(deepest, constraint.PushApart(data, weighed, kShare, grips));
        // The points take turns in coming first, as the first one tilts a crate. Otherwise, towers would lean until
        // they fall.
        std::reverse(constraint.manifold.points, constraint.manifold.points + constraint.manifold.pointCount);
    }
    return deepest <= ContactPositionConstraint::kAcceptedOverlap;
}

void Island::FollowPlacedBodies(ContactSolver& contactSolver, const SolverData& data) {
    constexpr int kMaxIterations = 20; // enough for a few crates that stand on each other
    // Unless only riders push, all bodies weigh alike: a heavy crate would press a light one into the lift below them.
    const bool weighAlike = !OnlyRidersPush(m_Contacts);
    for (int i = 0; i < kMaxIterations; ++i) {
        bool isSettled = PushOut(contactSolver, data, m_Contacts, weighAlike);
        for (Joint* joint : m_Joints) isSettled &= joint->SolvePositionConstraints(data);
        if (isSettled) break;
    }
    LimitWay(data.step.dt);
}

/// Limits how far one step pushes a body. What is squeezed against a wall has no way out, and would leap over others,
/// or through the wall.
void Island::LimitWay(float dt) {
    constexpr float kLongestWay = 0.25f; // in metres, beyond a body's own motion
    for (Body* body : m_Bodies) {
        Position& position = m_Positions[body->m_IslandIndex];
        const Velocity& velocity = m_Velocities[body->m_IslandIndex];
        const Vec2 ownWay = dt * velocity.v;
        Vec2 way = position.c - body->m_Sweep.c0 - ownWay;
        if (const float length = Magnitude(way); length > kLongestWay) way *= kLongestWay / length;
        // The sweep starts where the body was pushed to. Continuous collision moves a bullet back towards that start,
        // which would otherwise lie inside what has pushed it.
        body->m_Sweep.c0 += way;
        body->m_Sweep.a0 = position.a - dt * velocity.w;
        position.c = body->m_Sweep.c0 + ownWay;
    }
}

} // namespace Solver2D
