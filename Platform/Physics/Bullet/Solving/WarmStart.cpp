#include "Platform/Physics/Bullet/Solving/WarmStart.h"
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"

namespace PhysicsKit {

/// How fast the solution gets better along the last impulses, where this part of them is applied.
static float GetSlope(const SolverIsland& island, float part) {
    float slope = 0;
    ForEachRow(island, [&](const SolverRow& row) {
        slope +=
            row.impulse * (row.targetSpeed - row.GetSpeed(island.bodies.data()) - row.softness * row.impulse * part);
    });
    return slope;
}

void WarmStart(SolverIsland& island) {
    SolverBody* bodies = island.bodies.data();
    const float slopeAtNone = GetSlope(island, 0);
    ForEachRow(island, [=](SolverRow& row) { row.Push(row.impulse, bodies); });

    // After an impact, a step needs only a small part of its impulses. All of them would throw the bodies back, and
    // limits and contacts keep the solution from taking that away: a press would shoot balls out of a pit. The best
    // part is where the slope is 0.
    const float slopeAtAll = GetSlope(island, 1);
    const float part = slopeAtAll < 0 ? std::max(slopeAtNone / (slopeAtNone - slopeAtAll), 0.0f) : 1;
    if (part < 1) ForEachRow(island, [=](SolverRow& row) { row.SetImpulse(row.impulse * part, bodies); });
}

} // namespace PhysicsKit
