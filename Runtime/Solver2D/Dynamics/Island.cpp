#include "Runtime/Solver2D/Dynamics/Island.h"
#include "Runtime/Solver2D/Dynamics/ContactSolver.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

Island::Island(World& world, size_t bodyCapacity, size_t contactCapacity, size_t jointCapacity)
    : m_World(world),
      m_Serial(++world.m_LastIsland),
      m_Bodies(world.m_StackAllocator, bodyCapacity),
      m_Contacts(world.m_StackAllocator, contactCapacity),
      m_Joints(world.m_StackAllocator, jointCapacity),
      m_Velocities(world.m_StackAllocator, bodyCapacity),
      m_Positions(world.m_StackAllocator, bodyCapacity),
      m_SearchStack(world.m_StackAllocator, bodyCapacity) {}

void Island::Clear() {
    for (Contact* contact : m_Contacts) contact->m_IsInIsland = false;
    for (Joint* joint : m_Joints) joint->m_IsInIsland = false;
    m_Serial = ++m_World.m_LastIsland;
    m_Bodies.Clear();
    m_Contacts.Clear();
    m_Joints.Clear();
}

void Island::Add(Body& body) {
    body.m_LastIsland = m_Serial;
    body.m_IslandIndex = int(m_Bodies.size());
    m_Bodies.Push(&body);
}

void Island::Add(Contact& contact) {
    assert(!Has(contact));
    contact.m_IsInIsland = true;
    m_Contacts.Push(&contact);
}

void Island::Visit(Body& body) {
    if (Has(body)) return;
    body.m_LastIsland = m_Serial;
    m_SearchStack.Push(&body);
}

void Island::GrowFrom(Body& seed) {
    Clear();
    Visit(seed);
    while (m_SearchStack.size() > 0) {
        Body& body = *m_SearchStack.Pop();
        Add(body);
        body.SetAwake(true);
        if (body.IsStatic()) continue;
        for (const ContactEdge& edge : body.GetContacts()) {
            if (Has(*edge.contact) || !edge.contact->NeedsSolving()) continue;
            Add(*edge.contact);
            Visit(*edge.other);
        }
        for (const JointEdge& edge : body.GetJoints()) {
            if (edge.joint->m_IsInIsland || !edge.other->IsActive()) continue;
            edge.joint->m_IsInIsland = true;
            m_Joints.Push(edge.joint);
            Visit(*edge.other);
        }
    }
}

void Island::Solve(const TimeStep& step) {
    LoadBodies();
    for (Body* body : m_Bodies) {
        body->m_Sweep.c0 = body->m_Sweep.c;
        body->m_Sweep.a0 = body->m_Sweep.a;
    }

    const SolverData data{step, m_World.tuning, m_Positions.begin(), m_Velocities.begin()};
    ContactSolver contactSolver({data, m_Contacts, m_World.m_StackAllocator});
    // Bodies bounce at the speed at which they met. With the gravity of this step, they would bounce higher each time.
    contactSolver.InitializeVelocityConstraints();
    ApplyForces(step.dt);
    SolveVelocities(contactSolver, data);
    Integrate(step.dt);
    const bool isSettled = SolvePositions(contactSolver, data);
    StoreBodies();
    Report(contactSolver);

    if (UpdateSleepTimes(step.dt) >= m_World.tuning.timeToSleep && isSettled)
        for (Body* body : m_Bodies) body->SetAwake(false);
}

void Island::SolveTimeOfImpact(const TimeStep& subStep, Body& bodyA, Body& bodyB) {
    LoadBodies();
    const SolverData data{subStep, m_World.tuning, m_Positions.begin(), m_Velocities.begin()};
    ContactSolver contactSolver({data, m_Contacts, m_World.m_StackAllocator});
    for (int i = 0; i < subStep.positionIterations; ++i)
        if (contactSolver.SolveTOIPositionConstraints(bodyA.m_IslandIndex, bodyB.m_IslandIndex)) break;
    for (Body* body : {&bodyA, &bodyB}) { // their sweeps restart from the corrected positions
        body->m_Sweep.c0 = m_Positions[body->m_IslandIndex].c;
        body->m_Sweep.a0 = m_Positions[body->m_IslandIndex].a;
    }

    // The impulses of an impact are huge, and no start for the next step: they are not stored.
    contactSolver.InitializeVelocityConstraints();
    for (int i = 0; i < subStep.velocityIterations; ++i) contactSolver.SolveVelocityConstraints();
    Integrate(subStep.dt);
    StoreBodies();
    Report(contactSolver);
}

void Island::LoadBodies() {
    m_Positions.Clear();
    m_Velocities.Clear();
    for (const Body* body : m_Bodies) {
        m_Positions.Push({body->m_Sweep.c, body->m_Sweep.a});
        m_Velocities.Push(body->m_Velocity);
    }
}

void Island::ApplyForces(float dt) {
    for (Body* body : m_Bodies) {
        if (!body->IsDynamic()) continue;
        Velocity& velocity = m_Velocities[body->m_IslandIndex];
        velocity.v += dt * (body->m_GravityScale * m_World.gravity + body->m_InvMass * body->m_Force);
        velocity.w += dt * body->m_InvI * body->m_Torque;
        velocity.v *= 1 / (1 + dt * body->m_LinearDamping); // implicit, and so stable for any damping
        velocity.w *= 1 / (1 + dt * body->m_AngularDamping);
    }
}

void Island::SolveVelocities(ContactSolver& contactSolver, const SolverData& data) {
    contactSolver.WarmStart();
    for (Joint* joint : m_Joints) joint->InitVelocityConstraints(data);
    for (int i = 0; i < data.step.velocityIterations; ++i) {
        for (Joint* joint : m_Joints) joint->SolveVelocityConstraints(data);
        contactSolver.SolveVelocityConstraints();
    }
    contactSolver.StoreImpulses();
}

void Island::Integrate(float dt) {
    const Tuning& tuning = m_World.tuning;
    for (size_t i = 0; i < m_Bodies.size(); ++i) {
        Velocity& velocity = m_Velocities[i];
        if (const Vec2 translation = dt * velocity.v; SqrMagnitude(translation) > tuning.maxTranslationSquared())
            velocity.v *= tuning.maxTranslation / Magnitude(translation);
        if (const float rotation = dt * velocity.w; rotation * rotation > tuning.maxRotationSquared())
            velocity.w *= tuning.maxRotation / std::abs(rotation);
        m_Positions[i].c += dt * velocity.v;
        m_Positions[i].a += dt * velocity.w;
    }
}

bool Island::SolvePositions(ContactSolver& contactSolver, const SolverData& data) {
    for (int i = 0; i < data.step.positionIterations; ++i) {
        bool isSettled = contactSolver.SolvePositionConstraints();
        for (Joint* joint : m_Joints) isSettled &= joint->SolvePositionConstraints(data);
        if (isSettled) return true;
    }
    return false;
}

void Island::StoreBodies() {
    for (Body* body : m_Bodies) {
        if (body->IsStatic()) continue;
        Sweep sweep = body->m_Sweep;
        sweep.c = m_Positions[body->m_IslandIndex].c;
        sweep.a = m_Positions[body->m_IslandIndex].a;
        body->SetSweep(sweep);
        body->m_Velocity = m_Velocities[body->m_IslandIndex];
    }
}

void Island::Report(const ContactSolver& contactSolver) {
    ContactListener& listener = m_World.GetContactManager().GetListener();
    for (size_t i = 0; i < m_Contacts.size(); ++i) listener.PostSolve(*m_Contacts[i], contactSolver.GetImpulse(i));
}

/// Returns for how many seconds all bodies have been at rest.
float Island::UpdateSleepTimes(float dt) {
    const float linearTolerance = m_World.tuning.linearSleepTolerance;
    const float angularTolerance = m_World.tuning.angularSleepTolerance;
    float shortest = largestFloat;
    for (Body* body : m_Bodies) {
        if (body->IsStatic()) continue;
        const auto [v, w] = body->m_Velocity;
        const bool isStill = SqrMagnitude(v) <= linearTolerance * linearTolerance && std::abs(w) <= angularTolerance;
        body->m_SleepTime = body->m_MaySleep && isStill ? body->m_SleepTime + dt : 0;
        shortest = std::min(shortest, body->m_SleepTime);
    }
    return shortest;
}

} // namespace Solver2D
