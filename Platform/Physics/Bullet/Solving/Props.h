#pragma once
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"
#include <array>
#include <optional>
#include <span>
#include <vector>

namespace PhysicsKit {

/// Tells which bodies can't give way to a push, since something immovable is behind them: a crate on the ground, or on
/// other crates, when a hand sets the next one down on it. To the hand, they are like walls.
class Props {
public:
    /// A contact, as one of its bodies meets it.
    struct Touch {
        int body, other;
        size_t contact; // in the island
        btVector3 push; // the unit direction in which the body is pushed
    };

    void List(const SolverIsland& island); // after its bodies and contacts are written
    std::span<const Touch> GetTouches(int body) const;
    /// Whether the other body of a touch can move by itself, but not away from this one.
    bool HoldFast(const Touch& touch);

private:
    static constexpr int kMostBodies = 4; // in a pile under a hand; more give way a little

    bool IsPropped(const Touch& touch, int mostBodies);
    bool FindProps(const Touch& pushed, int mostBodies);

    const SolverIsland* m_Island = nullptr;
    std::vector<Touch> m_Touches; // of movable bodies, sorted by body
    /// Of IsPropped, for each touch and number of bodies. Without them, the search would take longer by the number of
    /// contacts with each layer of a pile.
    std::vector<std::array<std::optional<bool>, kMostBodies>> m_Answers;
};

} // namespace PhysicsKit
