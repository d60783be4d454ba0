#pragma once

class btVector3;

namespace PhysicsKit {

class BulletActor;
class BulletShape;
class RowWriter;
struct ShapePair;

/// Returns the pair whose ground the wheel stands on, or null in the air. That is the nearest that its ray hits, but
/// for small loose things that are higher than the suspension takes.
const ShapePair* FindWheelGround(const BulletShape& wheel);

/// Writes rows for the suspension, its hard stop, and the tyre along and across the rolling direction. They point into
/// the shape's WheelState.
void WriteWheelRows(const ShapePair& ground, RowWriter& writer);

/// Returns the largest force, in newtons, with which a body may push another one in this direction. It is unlimited,
/// unless that would lift a car off its wheels while it drives.
float GetMostLift(const BulletActor& lifted, const BulletActor& other, const btVector3& direction);

/// Changes the wheel's spin by the impulse between tyre and ground. Called after the solver.
void SpinWheel(const ShapePair& ground);

} // namespace PhysicsKit
