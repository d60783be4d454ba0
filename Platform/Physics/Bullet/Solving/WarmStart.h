#pragma once

namespace PhysicsKit {

class IslandWriter;
struct SolverIsland;

/// Gives the bodies the last step's impulses, or the part of them that this step needs: from there, few iterations are
/// enough. It differs for islands on which the direct solver works, and for those whose contacts close loops.
void WarmStart(IslandWriter& written, bool isSolvedDirectly, bool hasLoops);

} // namespace PhysicsKit
