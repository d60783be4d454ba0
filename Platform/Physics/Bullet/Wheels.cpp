#include "Platform/Physics/Bullet/Wheels.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Solving/Row.h"
#include <algorithm>

namespace PhysicsKit {

const ShapePair* FindWheelGround(const BulletShape& wheel) {
    const ShapePair* nearest = nullptr;
    auto gap = [](const ShapePair* pair) { return pair->manifold->getContactPoint(0).getDistance(); };
    for (const ShapePair* pair : wheel.pairs)
        if (pair->kind == PairKind::Contact && pair->GetPointCount() > 0 && (!nearest || gap(pair) < gap(nearest)))
            nearest = pair;
    return nearest;
}

/// Returns the tyre's force over its slip speed. The solver treats it as a damper, implicitly, and so stays stable
/// however stiff the tyre is.
static float TireDamping(const TireCurve& curve, float slip) {
    if (slip <= curve.extremumSlip) // the force follows a parabola with its top at the extremum
        return curve.stiffnessFactor * curve.extremumValue * (2 - slip / curve.extremumSlip) / curve.extremumSlip;
    float t = std::min((slip - curve.extremumSlip) / (curve.asymptoteSlip - curve.extremumSlip), 1.0f);
    float smoothStep = t * t * (3 - 2 * t);
    return curve.stiffnessFactor * std::lerp(curve.extremumValue, curve.asymptoteValue, smoothStep) / slip;
}

/// A disc that is pushed at its rim turns as easily as half its mass moves.
static float InverseRimMass(const WheelGeometry& wheel) { return 2 * wheel.inverseMass; }

static void WriteTire(const Jacobian& jacobian, const TireCurve& curve, float rimSpeed, float inverseRimMass,
                      float& impulse, RowWriter& writer) {
    float damping = TireDamping(curve, std::abs(jacobian.GetSpeed() - rimSpeed)) * writer.GetSeconds();
    float limit = curve.stiffnessFactor * std::max(curve.extremumValue, curve.asymptoteValue) * writer.GetSeconds();
    if (damping * kMaxMagnitude > 1)
        writer.Add({.jacobian = jacobian,
                    .impulse = &impulse,
                    .targetSpeed = rimSpeed,
                    .softness = 1 / damping + inverseRimMass,
                    .minImpulse = -limit,
                    .maxImpulse = limit});
    else
        impulse = 0;
}

void WriteWheelRows(const ShapePair& ground, RowWriter& writer) {
    BulletShape& shape = *ground.a;
    const WheelGeometry& wheel = *shape.As<WheelGeometry>();
    WheelState& state = shape.wheel;
    const btManifoldPoint& contact = ground.manifold->getContactPoint(0);
    const btVector3& point = contact.getPositionWorldOnB();
    // The ray may meet the side of a kerb, which would stop the car.
    constexpr float kSteepestGround = 0.5f; // cosine
    const btVector3 axis = shape.GetTransform().getBasis().getColumn(1);
    const btVector3 normal = contact.m_normalWorldOnB.dot(axis) < kSteepestGround ? axis : contact.m_normalWorldOnB;
    auto along = [&](const btVector3& direction) {
        return Jacobian::Along(ground.b->actor.GetSolverBody(), point, shape.actor.GetSolverBody(), point, direction);
    };

    float compression = -contact.getDistance();
    float pastStop = compression - wheel.suspensionTravel;
    // Short of the suspension's stop, only the speed along the axis counts: the slope may end within this step, as that
    // of a bump does. The speed at which the wheel rolls towards it would throw the car up.
    const btVector3 across = normal - axis * axis.dot(normal);
    if (pastStop < 0) pastStop += std::min(along(across).GetSpeed(), 0.0f) * writer.GetSeconds();
    writer.Limit(-along(normal), pastStop, {}, state.stopImpulse);
    if (compression < 0) {
        state.springImpulse = state.longitudinalImpulse = state.lateralImpulse = 0;
        return;
    }
    const Spring& suspension = wheel.suspension;
    const float extension = suspension.target * wheel.suspensionTravel - compression;
    writer.Spring(along(normal), extension, 0, suspension.spring, suspension.damper, 0, kUnlimited,
                  state.springImpulse);

    btVector3 forwards = shape.GetTransform().getBasis().getColumn(0).cross(normal).safeNormalize();
    WriteTire(along(forwards), wheel.longitudinal, state.rimSpeed, InverseRimMass(wheel), state.longitudinalImpulse,
              writer);
    WriteTire(along(normal.cross(forwards)), wheel.lateral, 0, 0, state.lateralImpulse, writer);
}

void SpinWheel(const ShapePair& ground) {
    WheelState& state = ground.a->wheel;
    state.rimSpeed -= state.longitudinalImpulse * InverseRimMass(*ground.a->As<WheelGeometry>());
    ground.manifold->getContactPoint(0).m_appliedImpulse = state.springImpulse - state.stopImpulse; // for the report
}

} // namespace PhysicsKit
