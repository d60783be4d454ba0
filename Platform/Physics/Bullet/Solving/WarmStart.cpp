#include "Platform/Physics/Bullet/Solving/WarmStart.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Solving/IslandWriter.h"

namespace PhysicsKit {

/// The part of its last friction from which a heap starts. If it is too large, walls of bricks bounce until they fall;
/// if too small, they spread. The last loads are kept: with less, walls would sag, and creep down slopes.
static constexpr float kFrictionKeptInHeap = 0.7f;
/// A heap whose last impulses still fit this well keeps its friction, too.
static constexpr float kSlopeOfSolution = 0.01f;

/// Whether most contacts are between faces, as in walls and towers, which rock. Balls and tumbled crates don't: a
/// smaller start would only keep them moving for longer.
static bool LiesOnFaces(const IslandWriter& written) {
    size_t touching = 0, onFaces = 0;
    for (const ShapePair* pair : written.pairs) {
        touching += pair->GetPointCount() > 0;
        onFaces += pair->GetPointCount() > 2;
    }
    return onFaces * 2 > touching;
}

/// How fast the solution gets better along the last impulses, where this part of them is applied.
static float GetSlope(const SolverIsland& island, float part) {
    float slope = 0;
    ForEachRow(island, [&](const SolverRow& row) {
        slope +=
            row.impulse * (row.targetSpeed - row.GetSpeed(island.bodies.data()) - row.softness * row.impulse * part);
    });
    return slope;
}

void WarmStart(IslandWriter& written, bool isSolvedDirectly) {
    SolverIsland& island = written.island;
    SolverBody* bodies = island.bodies.data();
    const float slopeAtNone = GetSlope(island, 0);
    ForEachRow(island, [=](SolverRow& row) { row.Push(row.impulse, bodies); });

    // After an impact, a step needs only a small part of its impulses. All of them would throw the bodies back, and
    // limits and contacts keep the solution from taking that away: a press would shoot balls out of a pit. The best
    // part is where the slope is 0.
    const float slopeAtAll = GetSlope(island, 1);
    const float part = slopeAtAll < 0 ? std::max(slopeAtNone / (slopeAtNone - slopeAtAll), 0.0f) : 1;
    // Iterations alone leave an error in a heap, which would add up: towers in it would sway for ever.
    const bool isSolved = std::abs(slopeAtAll) < kSlopeOfSolution * slopeAtNone;
    if (!isSolvedDirectly && !isSolved && LiesOnFaces(written))
        for (ContactRows& contact : island.contacts)
            for (SolverRow& row : contact.sideways) row.SetImpulse(row.impulse * kFrictionKeptInHeap, bodies);
    if (part < 1) ForEachRow(island, [=](SolverRow& row) { row.SetImpulse(row.impulse * part, bodies); });
}

} // namespace PhysicsKit
