#pragma once

namespace PhysicsKit {

class BulletShape;
class RowWriter;
struct ShapePair;

/// The pair on which the wheel stands: the nearest that its ray hits. Null in the air.
const ShapePair* FindWheelGround(const BulletShape& wheel);

/// Suspension, its hard stop, and the tyre along and across the rolling direction.
void WriteWheelRows(const ShapePair& ground, RowWriter& writer);

/// After the solver: what the tyre took from the ground spins the wheel.
void SpinWheel(const ShapePair& ground);

} // namespace PhysicsKit
