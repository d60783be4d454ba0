#include "Platform/Physics/Bullet/Solving/Solver.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Solving/WarmStart.h"
#include <cassert>

namespace PhysicsKit {

/// Sweeps for each of BodyDesc::solverIterations. With one, heaps of balls never fall asleep.
static constexpr int kSweepsPerIteration = 2;
/// The same for joined bodies in a heap. If it is too small, piles of ragdolls sink into themselves.
static constexpr int kSweepsAmongRagdolls = 10;
/// The least part of their steadying inertia that bodies keep in a step. If it is too small, ropes whip about as they
/// become taut; if too large, one that has lost its load swings back late.
static constexpr float kKeptSteadyInertia = 0.95f;
static constexpr float kLeastSteadyInertia = 1e-9f; // in kg m^2. What falls below it is gone: denormal numbers are slow

void Solver::SolveIsland(float seconds) {
    assert(seconds > 0);
    m_Seconds = seconds;
    if (m_Writer.pairs.empty() && m_Writer.joints.empty()) return MoveFreely();

    m_Writer.Write(seconds);
    m_SolvesDirectly = m_DirectSolver.Plan(m_Island);
    m_Sweeper.Plan(m_Island);
    int iterations = 0;
    for (const BulletActor* actor : m_Writer.actors) iterations = std::max(iterations, actor->GetSolverIterations());
    const bool areRagdolls = !m_Island.joints.empty() && m_DirectSolver.LeavesContacts();
    const int sweeps = iterations * (areRagdolls ? kSweepsAmongRagdolls : kSweepsPerIteration);
    const int fewSweeps = (sweeps + 2) / 3; // enough for a solution that starts from a similar one
    const int manySweeps = sweeps - fewSweeps;
    // Joints that hold the same body correct their rounding against each other. With the impulses of that in the second
    // solution, a table that is fixed to a rocking ship would break off.
    const bool startsAnew = !m_Island.joints.empty();

    WarmStart(m_Island);
    if (startsAnew) m_Start.Save(m_Island);
    SetTargetsWithCorrection();
    Iterate(manySweeps);
    MoveBodies();
    SteadyBodies();
    SetTargetsWithoutCorrection();
    if (startsAnew)
        m_Start.Restore(m_Island);
    else if (m_Writer.actors.size() == 1)
        m_SolvesDirectly = false; // tumbled crates and toy cars would rock for ever
    Iterate(manySweeps);
    BounceOffLimits(fewSweeps);
    Bounce(fewSweeps);
    m_Writer.KeepResults();
}

void Solver::MoveFreely() {
    for (BulletActor* actor : m_Writer.actors) {
        actor->SetVelocities(actor->freeVelocity, actor->freeSpin);
        actor->shift = actor->freeVelocity * m_Seconds;
        actor->turn = actor->freeSpin * m_Seconds;
        actor->steadyInertia = 0;
    }
    m_Writer.actors.clear();
}

void Solver::SetTargetsWithCorrection() {
    for (size_t i = 0; i < m_Writer.rows.size(); ++i)
        m_Island.joints[i].row.targetSpeed = m_Writer.rows[i].targetSpeed + m_Writer.rows[i].correctionSpeed;
    for (ContactRows& contact : m_Island.contacts) contact.SetTargetSeparationSpeed(contact.correctionSpeed);
}

/// What is short of its limit or of a surface may go on approaching it.
void Solver::SetTargetsWithoutCorrection() {
    for (size_t i = 0; i < m_Writer.rows.size(); ++i)
        if (!m_Writer.rows[i].isLimit || m_Island.joints[i].row.impulse != 0 || m_Island.joints[i].row.targetSpeed < 0)
            m_Island.joints[i].row.targetSpeed = m_Writer.rows[i].targetSpeed;
    for (ContactRows& contact : m_Island.contacts) {
        bool willBounce = contact.bounceSpeed > 0 && contact.normal.impulse == 0;
        float distance = contact.distance + contact.GetSeparationSpeed(m_Island.bodies.data()) * m_Seconds;
        if (willBounce)
            contact.normal.targetSpeed = -kMaxMagnitude; // doesn't brake, and bounces in the next step
        else
            contact.SetTargetSeparationSpeed(-std::max(distance, 0.0f) / m_Seconds);
    }
}

void Solver::Iterate(int sweeps) {
    if (m_SolvesDirectly) {
        if (!m_Sweeper.Sweep(m_Island, 1)) return;
        m_DirectSolver.Solve(m_Island);
        --sweeps;
    }
    m_Sweeper.Sweep(m_Island, sweeps);
}

void Solver::MoveBodies() {
    for (size_t i = 0; i < m_Writer.actors.size(); ++i) {
        m_Writer.actors[i]->shift = FromLanes(m_Island.bodies[i].velocity) * m_Seconds;
        m_Writer.actors[i]->turn = FromLanes(m_Island.bodies[i].spin) * m_Seconds;
    }
}

/// Prepares the next step for the pull of the joints. That of the correction counts as well: a script that moves a
/// crane in jerks pulls far harder at its rope than the load does. The inertia falls only slowly: if it went up and
/// down with the pull, it would feed the links' quivering.
void Solver::SteadyBodies() {
    for (BulletActor* actor : m_Writer.actors) actor->lastSteadyInertia = std::exchange(actor->steadyInertia, 0.0f);
    for (const JointSpan& span : m_Writer.joints) {
        btVector3 impulse = ZeroVector();
        for (size_t i = span.firstRow; i < span.firstRow + span.rowCount; ++i)
            impulse += m_Writer.rows[i].jacobian.linear * m_Island.joints[i].row.impulse;
        span.joint->SteadyActors(impulse / m_Seconds, m_Seconds);
    }
    for (BulletActor* actor : m_Writer.actors) {
        const float kept = actor->lastSteadyInertia * kKeptSteadyInertia;
        if (kept > kLeastSteadyInertia) actor->steadyInertia = std::max(actor->steadyInertia, kept);
    }
}

/// Turns joints back at their limits, after a solution that only stops them there. Limits that bounce at once would add
/// energy, and throw arms about: they give back no more than stopping has taken.
void Solver::BounceOffLimits(int sweeps) {
    bool bounces = false;
    for (size_t i = 0; i < m_Writer.rows.size(); ++i) {
        JointRow& joint = m_Island.joints[i];
        if (!joint.bounces || joint.row.impulse == 0) continue;
        joint.row.targetSpeed = m_Writer.rows[i].targetSpeed + m_Writer.rows[i].bounceSpeed;
        bounces = true;
    }
    if (!bounces) return;

    SolverBody* bodies = m_Island.bodies.data();
    m_Earlier.Save(m_Island);
    ForEachRow(m_Island, [&](const SolverRow& row) { row.Push(-row.impulse, m_Earlier.bodies.data()); });
    std::ranges::fill(m_Earlier.impulses, 0.0f);
    const float takenEnergy = -GetLatestWork();

    m_Earlier.Save(m_Island);
    Iterate(sweeps);
    const float givenEnergy = GetLatestWork();
    if (givenEnergy <= takenEnergy) return;

    const float part = std::max(takenEnergy / givenEnergy, 0.0f);
    const float* earlier = m_Earlier.impulses.data();
    ForEachRow(m_Island, [&](SolverRow& row) {
        row.SetImpulse(*earlier + (row.impulse - *earlier) * part, bodies);
        ++earlier;
    });
    for (JointRow& joint : m_Island.joints)
        if (joint.bounces && joint.row.impulse != 0) joint.row.targetSpeed = joint.row.GetSpeed(bodies);
}

/// Returns the energy that the rows have given to the bodies since the earlier impulses and speeds, in joules.
float Solver::GetLatestWork() const {
    float work = 0;
    const float* earlier = m_Earlier.impulses.data();
    ForEachRow(m_Island, [&](const SolverRow& row) {
        const float speeds = row.GetSpeed(m_Earlier.bodies.data()) + row.GetSpeed(m_Island.bodies.data());
        work += (row.impulse - *earlier++) * speeds / 2;
    });
    return work;
}

/// Gives hard impacts their speed of separation. That is only for the speeds that bodies keep: in the first solution,
/// it would turn them back before they reach the surface.
void Solver::Bounce(int sweeps) {
    bool bounces = false;
    for (ContactRows& contact : m_Island.contacts) {
        if (contact.bounceSpeed == 0 || contact.normal.impulse == 0) continue;
        contact.SetTargetSeparationSpeed(contact.bounceSpeed);
        bounces = true;
    }
    if (bounces) Iterate(sweeps);
}

} // namespace PhysicsKit
