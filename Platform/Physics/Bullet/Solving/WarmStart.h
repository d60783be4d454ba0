#pragma once

namespace PhysicsKit {

struct SolverIsland;

/// Gives the bodies the last step's impulses, or the part of them that this step needs: from there, few iterations are
/// enough.
void WarmStart(SolverIsland& island);

} // namespace PhysicsKit
