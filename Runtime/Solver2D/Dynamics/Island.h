#pragma once
#include "Runtime/Solver2D/Base/StackAllocator.h"
#include "Runtime/Solver2D/Dynamics/Contact.h"

namespace Solver2D {

class ContactSolver;

/// Bodies that contacts and joints connect, which are solved and fall asleep together. Static bodies belong to every
/// island that rests on them, and connect nothing. One object serves island after island, from the world's
/// scratch memory. Only one may be in use at a time, since a body knows its index in a single island.
class Island {
public:
    Island(World& world, size_t bodyCapacity, size_t contactCapacity, size_t jointCapacity);
    ~Island() { Clear(); }

    void Clear();
    void Add(Body& body);
    void Add(Contact& contact);
    bool Has(const Body& body) const { return body.m_LastIsland == m_Serial; }
    bool Has(const Contact& contact) const { return contact.m_IsInIsland; }
    bool IsFull() const { return m_Bodies.IsFull() || m_Contacts.IsFull(); }
    std::span<Body* const> GetBodies() const { return m_Bodies; }

    /// Replaces the contents with all that is connected to the seed, depth first, and wakes the bodies.
    void GrowFrom(Body& seed);

    /// A whole step: forces, constraints, motion, sleep.
    void Solve(const TimeStep& step);
    /// The rest of a step from an impact of these two bodies on, with contacts alone.
    void SolveTimeOfImpact(const TimeStep& subStep, Body& bodyA, Body& bodyB);

private:
    void Visit(Body& body);
    void LoadBodies();
    void ApplyForces(float dt);
    void SolveVelocities(ContactSolver& contactSolver, const SolverData& data);
    void Integrate(float dt);
    bool SolvePositions(ContactSolver& contactSolver, const SolverData& data);
    void StoreBodies();
    void Report(const ContactSolver& contactSolver);
    float UpdateSleepTimes(float dt);

    World& m_World;
    uint64_t m_Serial; // stamped on its bodies, which saves clearing a flag on every body
    ScratchArray<Body*> m_Bodies;
    ScratchArray<Contact*> m_Contacts;
    ScratchArray<Joint*> m_Joints;
    ScratchArray<Velocity> m_Velocities;
    ScratchArray<Position> m_Positions;
    ScratchArray<Body*> m_SearchStack;
};

} // namespace Solver2D
