#pragma once
#include "Runtime/Solver2D/Base/Matrices.h"
#include "Runtime/Solver2D/Base/StackAllocator.h"
#include "Runtime/Solver2D/Collision/Manifold.h"
#include "Runtime/Solver2D/Dynamics/TimeStep.h"

namespace Solver2D {

class Contact;
struct ContactImpulse;

struct VelocityConstraintPoint {
    Vec2 rA, rB;                                 // from each centre of mass to the point
    float normalImpulse = 0, tangentImpulse = 0; // accumulated over all iterations
    float normalMass = 0, tangentMass = 0;
    float velocityBias = 0; // the speed at which the bodies are to bounce apart
};

struct ContactVelocityConstraint {
    SolverBody a, b;
    VelocityConstraintPoint points[maxManifoldPoints];
    int pointCount = 0; // 1 if a second point would be nearly redundant
    Vec2 normal;
    Mat22 K, normalMass; // for two points: the inverse effective mass, and its inverse
    float friction = 0, restitution = 0, tangentSpeed = 0;
};

struct ContactPositionConstraint {
    SolverBody a, b;
    Manifold manifold;
    float radiusA, radiusB;
};

struct ContactSolverDef {
    const SolverData& data;
    std::span<Contact* const> contacts; // each has a manifold point, and both bodies in the island
    StackAllocator& allocator;
};

/// Sequential impulses for the contacts of one island. It works on the island's positions and velocities, and on flat
/// copies of all else. The functions stand in the order of their use.
class ContactSolver {
public:
    explicit ContactSolver(const ContactSolverDef& definition);

    void InitializeVelocityConstraints();
    void WarmStart();
    void SolveVelocityConstraints(); // one iteration
    void StoreImpulses();            // writes them to the manifolds, for the next step's warm start

    /// One iteration of non-linear Gauss-Seidel. Returns true if the overlap that it found was small enough to stop.
    bool SolvePositionConstraints();
    bool SolveTOIPositionConstraints(int toiIndexA, int toiIndexB); // moves only these two bodies

    ContactImpulse GetImpulse(size_t contactIndex) const;

private:
    float PushApart(const ContactPositionConstraint& constraint, const SolverBody& a, const SolverBody& b,
                    float baumgarte);

    SolverData m_Data;
    std::span<Contact* const> m_Contacts;
    ScratchArray<ContactPositionConstraint> m_PositionConstraints;
    ScratchArray<ContactVelocityConstraint> m_VelocityConstraints;
};

} // namespace Solver2D
