#pragma once
#include "Runtime/Solver2D/Base/Geometry.h"

namespace Solver2D {

/// How scripts have moved a fixture between steps. The solver sees it at rest in each step, but what touches it goes
/// along:
/// - What it was moved into is pushed out within one step: see Island::FollowPlacedBodies.
/// - What it was moved away from, such as a crate on a lift that sinks, still touches it, and may fall as fast as it
///   goes away: see Contact::Follow and ContactSolver::InitializeVelocityConstraints.
class Placing {
public:
    /// A long way to its new place is a jump, on which nothing follows.
    void Add(const Shift& way, Vec2 newPlace, uint32_t nextStep);

    bool IsNew(uint32_t nextStep) const { return m_NextStep == nextStep; } // since the last step
    /// In a step: the way of a long frame is spread over the steps until the next frame.
    Shift GetWay(uint32_t nextStep) const;
    int GetSteps() const { return int(m_Steps); } // from the move before to the last one

private:
    uint32_t m_NextStep = 0; // the one after the last move
    uint32_t m_Steps = 1;
    Shift m_Way; // of the last frame that moved it
};

} // namespace Solver2D
