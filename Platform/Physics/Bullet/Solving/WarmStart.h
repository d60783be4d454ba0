#pragma once

namespace PhysicsKit {

class IslandWriter;
struct SolverIsland;

/// Gives the bodies the last step's impulses, or the part of them that this step needs: from there, few iterations are
/// enough. It differs for islands on which the direct solver works, and for those whose contacts close loops.
void WarmStart(IslandWriter& written, bool isSolvedDirectly, bool hasLoops);

/// Multiplies these impulses until they take along or catch what stands on a lift that a script moves, but at most by
/// this factor. The sweeps alone would take too long to get from the bottom of a heap to its top.
void LiftLoads(SolverIsland& island, float most);

} // namespace PhysicsKit
