#pragma once

namespace PhysicsKit {

class BulletShape;
class RowWriter;
struct ShapePair;

/// Returns the pair whose ground the wheel stands on, or null in the air. That is the nearest that its ray hits.
const ShapePair* FindWheelGround(const BulletShape& wheel);

/// Writes rows for the suspension, its hard stop, and the tyre along and across the rolling direction. They point into
/// the shape's WheelState.
void WriteWheelRows(const ShapePair& ground, RowWriter& writer);

/// Changes the wheel's spin by the impulse between tyre and ground. Called after the solver.
void SpinWheel(const ShapePair& ground);

} // namespace PhysicsKit
