#pragma once
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"
#include "Platform/Physics/Bullet/Solving/SpanningTree.h"

namespace PhysicsKit {

/// Solves ropes, beams, ragdolls and towers directly, in a time that is linear in the number of bodies. An iteration
/// carries an impulse only from one body to the next: a tall tower would take hundreds, and the error that remains
/// makes it lean a little more in each step.
///
/// The method is subspace minimisation (Silcowitz-Hansen et al., 2010). Rows whose impulses are within their limits are
/// treated as equations, and solved together. Impulses that leave their limits are clamped, and a line search finds how
/// far the change helps; then the rows are chosen anew. The equations follow a spanning tree of the bodies and are
/// eliminated from its leaves to its root, so the matrix stays sparse. Rows that would close a loop are left to the
/// iterations.
///
/// Plan is called once for an island, and Solve as often as it helps. In between, only speeds, their targets and
/// impulses may change.
class DirectSolver {
public:
    /// Finds the spanning tree. Returns false if Solve would not help: there are no joints, and the contacts form many
    /// loops, as in a heap.
    bool Plan(const SolverIsland& island);
    /// True if contacts close so many loops, as in a heap, that none is solved directly.
    bool LeavesContacts() const { return !m_HasContacts; }
    void Solve(SolverIsland& island); // improves impulses and speeds

private:
    /// For each body, the equations of its six speeds. Doubles, since the rows are nearly rigid.
    struct Node {
        double matrix[6][6];   // replaced by its Cholesky factor, in the lower triangle
        double coupling[6][6]; // with the parent: one row for each of this body's speeds
        double speeds[6];      // the right-hand side, replaced by the change of speed that solves it
    };
    /// A row's derivatives by the six speeds of its two bodies.
    struct Gradient {
        explicit Gradient(const SolverRow& row);
        double ofA[6], ofB[6];
    };
    /// A row whose impulse is within its limits.
    struct Equation {
        SolverRow* row;
        double stiffness;        // impulse for each unit of speed by which the solution misses the row's target
        double missingSpeed = 0; // the row's residual before this round
        bool operator==(const Equation& other) const { return row == other.row && stiffness == other.stiffness; }
    };
    bool HasJammedContact(const SolverIsland& island) const;
    double GoAsFarAsItHelps(SolverIsland& island) const;
    void ChooseRows(SolverIsland& island, double contactCompliance);
    void FactorizeEquations(const SolverIsland& island);
    void WriteBodies(const SolverIsland& island);
    void AddToMatrix(const Equation& equation, const Gradient& gradient);
    void EliminateBodies();
    void FindSpeeds(const SolverIsland& island);
    void PlanImpulses(SolverIsland& island) const;
    void SetImpulses(SolverIsland& island) const;

    SpanningTree m_Tree; // without the immovable bodies
    std::vector<Node> m_Nodes;
    bool m_HasContacts = false; // false if contacts are left to the iterations

    std::vector<Equation> m_Equations;
    std::vector<Equation> m_FactorizedEquations; // of the last matrix, which is used again if they are the same
    std::vector<Gradient> m_Gradients;           // one for each equation, filled with the matrix
    IslandState m_Start;                         // of the latest round
};

} // namespace PhysicsKit
