#pragma once

namespace PhysicsKit {

class IslandWriter;
struct SolverIsland;

/// Gives the bodies the last step's impulses, or the part of them that this step needs: from there, few iterations are
/// enough.
void WarmStart(IslandWriter& written, bool isSolvedDirectly);

} // namespace PhysicsKit
