#pragma once
#include "Platform/Physics/Bullet/Solving/FourContacts.h"

namespace PhysicsKit {

/// Projected Gauss-Seidel: each row in turn gets the impulse that it wants, within its limits. Contacts that share no
/// body are handled four at a time. Those of one body keep their order, so the result is that of one after the other.
class Sweeper {
public:
    /// Orders the contacts. Called once for an island; then only speeds, their targets and impulses may change.
    void Plan(const SolverIsland& island);
    /// Makes this many iterations, or fewer. Returns false once one changes nothing.
    bool Sweep(SolverIsland& island, int count);

private:
    /// Contacts that share no body.
    struct Turn {
        int contacts[4];
        int count = 0;
        int next; // the first turn from here on that has room
    };
    int FindRoom(int turn);
    void Load(const SolverIsland& island); // the targets and impulses of contacts that are handled four at a time
    void Store(SolverIsland& island) const;
    bool SweepOnce(SolverIsland& island);

    std::vector<Turn> m_Turns;
    std::vector<FourContacts> m_Fours; // one for each turn that is full
    std::vector<int> m_NextTurns;      // for each body, the turn after the last one in which it has a contact
};

} // namespace PhysicsKit
