#pragma once
#include "Runtime/Solver2D/Base/StackAllocator.h"
#include "Runtime/Solver2D/Collision/Manifold.h"
#include "Runtime/Solver2D/Dynamics/BodyPair.h"

namespace Solver2D {

class Body;
class Contact;
struct ContactImpulse;

struct VelocityConstraintPoint {
    Vec2 rA, rB;                                 // from each centre of mass to the point
    float normalImpulse = 0, tangentImpulse = 0; // accumulated over all iterations
    float normalMass = 0, tangentMass = 0;
    float velocityBias = 0; // the speed at which the bodies are to bounce apart
};

struct ContactVelocityConstraint {
    BodyPair bodies;
    VelocityConstraintPoint points[maxManifoldPoints];
    int pointCount = 0; // 1 if a second point would be nearly redundant
    Vec2 normal;
    Mat22 K, normalMass; // for two points: the inverse effective mass, and its inverse
    float friction = 0, restitution = 0, tangentSpeed = 0;
    float maxNormalImpulse = largestFloat; // of a single point
};

struct ContactPositionConstraint {
    BodyPair bodies;
    Manifold manifold;
    float radiusA, radiusB;

    static constexpr float kAcceptedOverlap = 3 * linearSlop; // position iterations may stop there

    /// Takes a share of each overlap away, point by point. The bodies are passed in, as they may have other masses
    /// here. Returns the deepest overlap that it found. What grips turns about the point, or else about its centre of
    /// mass.
    float PushApart(const SolverData& data, const BodyPair& weighed, float share, bool grips = false) const;
};

struct ContactSolverDef {
    const SolverData& data;
    std::span<Contact* const> contacts; // each has a manifold point, and both bodies in the island
    StackAllocator& allocator;
    bool hasBearers;   // whether the island also has what bears these bodies: see Body::GetBearer
    Vec2 gravity = {}; // only if it has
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

    void MoveRiders(); // to where they get on their bearers in this step
    /// One iteration of non-linear Gauss-Seidel. Returns true if the overlap that it found was small enough to stop.
    bool SolvePositionConstraints();
    bool SolveTOIPositionConstraints(int toiIndexA, int toiIndexB); // moves only these two bodies

    ContactImpulse GetImpulse(size_t contactIndex) const;
    /// In the order of the contacts.
    std::span<ContactPositionConstraint> GetPositionConstraints() {
        return {m_PositionConstraints.begin(), m_PositionConstraints.size()};
    }

private:
    // In LimbBlows.cpp
    void LetLimbSink(size_t index, bool isLimbA, float depth);
    void Strike(const ContactVelocityConstraint& constraint, bool isLimbA);

    SolverData m_Data;
    Vec2 m_Gravity;
    std::span<Contact* const> m_Contacts;
    ScratchArray<ContactPositionConstraint> m_PositionConstraints;
    ScratchArray<ContactVelocityConstraint> m_VelocityConstraints;
};

} // namespace Solver2D
