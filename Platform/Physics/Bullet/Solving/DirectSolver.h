#pragma once
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"

namespace PhysicsKit {

/// Solves ropes, beams, ragdolls and towers exactly, in a time that grows with their length alone. Iterations carry an
/// impulse from one body to the next: they would take hundreds for a tall tower, and whatever they leave undone makes
/// it lean a little more in each step.
///
/// The method is subspace minimisation (Silcowitz-Hansen et al., 2010). Rows that are within their limits are taken for
/// equations, and solved together; those that leave their limits then are set to them, and the others solved again.
/// The equations run along a spanning tree of the bodies, from its leaves to its root, so that no matrix fills up.
/// Iterations see to the rows that would close loops.
class DirectSolver {
public:
    /// Finds the tree. False if there are so many loops, as in a heap, that solving along it would be no help.
    bool Plan(const SolverIsland& island);
    /// Changes impulses and speeds, or nothing where that would be no better. True if another call would change
    /// nothing.
    bool Solve(SolverIsland& island);

private:
    static constexpr int kNone = -1;
    /// For each body, the equations of its six speeds. Doubles, since the rows are nearly rigid.
    struct Node {
        int parent;
        int firstNeighbor;
        bool isInTree;         // unless nothing can move it
        double matrix[6][6];   // in the end its Cholesky factor, in the lower triangle
        double coupling[6][6]; // with the parent's speeds, which are its rows
        double speeds[6];      // at first what rows ask for, in the end what the solution adds
    };
    struct Neighbor {
        int body;
        int next;
    };
    /// A row that is within its limits.
    struct Equation {
        SolverRow* row;
        double stiffness; // the impulse for a speed that is still missing in the end
        double missingSpeed = 0;
        bool operator==(const Equation& other) const { return row == other.row && stiffness == other.stiffness; }
    };
    int FindRoot(int body);
    bool Join(const SolverIsland& island, const SolverRow& row);
    void GrowTree(const SolverIsland& island);

    bool SolveInRounds(SolverIsland& island, double contactCompliance);
    void ChooseRows(SolverIsland& island, double contactCompliance);
    void Factorize(const SolverIsland& island);
    void WriteBodies(const SolverIsland& island);
    void AddToMatrix(const Equation& equation);
    void EliminateBodies();
    void FindSpeeds(const SolverIsland& island);
    void PlanImpulses(SolverIsland& island) const;
    void SetImpulses(SolverIsland& island) const;

    double GetObjective(const SolverIsland& island) const;
    void Save(const SolverIsland& island);
    void Restore(SolverIsland& island) const;

    std::vector<Node> m_Nodes;
    std::vector<Neighbor> m_Neighbors;
    std::vector<int> m_Roots; // for union-find
    std::vector<int> m_Order; // from the roots to the leaves
    bool m_HasContacts = false;

    std::vector<Equation> m_Equations;
    std::vector<Equation> m_FactorizedEquations; // those of the round before, whose matrix can serve again
    std::vector<SolverBody> m_SavedBodies;
    std::vector<float> m_SavedImpulses;
};

} // namespace PhysicsKit
