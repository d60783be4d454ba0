#include "Platform/Physics/Bullet/Wheels.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Solving/Row.h"
#include <algorithm>

namespace PhysicsKit {

/// Cosine of the steepest ground, seen along the wheel's axis. What is steeper is the side of a kerb or a plank, which
/// the ray meets for a moment. If it is too small, kerbs brake a car and throw it up; if too large, it climbs steep
/// hills for nothing.
static constexpr float kSteepestGround = 0.7f;
/// Ground that rises or falls by less in a step is taken as it is, in radii of the wheel.
static constexpr float kSmallRise = 0.03f;
/// The most that something lifts the car that runs over it, in N for each of its kilograms. If it is too small, barrels
/// come up through the car's floor; if too large, cones that get wedged below throw it into the air.
static constexpr float kMostLift = 20;
/// In m/s: the least speed at which that limit holds. Slower cars may be lifted, such as one that is parked on crates.
static constexpr float kDrivingSpeed = 1;

/// Whether something is no ground for this wheel: a loose body, small beside the car, that reaches beyond the
/// suspension's stop. So a car runs into crates and people, but onto planks and other cars.
static bool IsTooHigh(const ShapePair& thing) {
    /// The size of such a body, at most, as a part of that of the car's largest shape. If it is too small, people turn
    /// the car over; if too large, monster trucks drive through parked cars.
    constexpr float kSmallPart = 0.55f;
    constexpr float kPlay = 0.1f; // in radii of the wheel beyond the stop, at which loaded cars stand
    const WheelGeometry& wheel = *thing.a->As<WheelGeometry>();
    const float compression = -thing.manifold->getContactPoint(0).getDistance();
    if (!thing.b->actor.IsSimulated() || compression < wheel.suspensionTravel + kPlay * wheel.radius) return false;
    const float size = thing.b->GetBounds().Extents().length();
    return std::ranges::any_of(thing.a->actor.GetShapes(), [=](Shape* part) {
        return size < kSmallPart * ToBullet(part).GetBounds().Extents().length();
    });
}

const ShapePair* FindWheelGround(const BulletShape& wheel) {
    const ShapePair* nearest = nullptr;
    auto gap = [](const ShapePair* pair) { return pair->manifold->getContactPoint(0).getDistance(); };
    for (const ShapePair* pair : wheel.pairs)
        if (pair->kind == PairKind::Contact && pair->GetPointCount() > 0 && (!nearest || gap(pair) < gap(nearest)) &&
            !IsTooHigh(*pair))
            nearest = pair;
    return nearest;
}

float GetMostLift(const BulletActor& lifted, const BulletActor& other, const btVector3& direction) {
    // Only the lift by loose bodies without wheels is limited. Cars bear each other, or a lorry that comes to stand on
    // one would sink into it.
    if (!lifted.HasWheels() || other.HasWheels() || !lifted.IsSimulated() || !other.IsSimulated()) return kUnlimited;
    float most = kUnlimited;
    for (Shape* shape : lifted.GetShapes()) {
        const BulletShape& wheel = ToBullet(shape);
        if (!wheel.As<WheelGeometry>() || wheel.wheel.groundSpeed < kDrivingSpeed) continue;
        const float lift = direction.dot(wheel.GetTransform().getBasis().getColumn(1));
        if (lift > 0) most = std::min(most, kMostLift * other.GetMass() / lift);
    }
    return most;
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

/// Returns how far below the wheel's centre the nearest ground is once the wheel has gone this way, at most `reach`.
static float MeasureHeightAhead(const BulletShape& shape, const btVector3& way, const btVector3& axis, float reach) {
    Hit hit;
    for (const ShapePair* pair : shape.pairs)
        if (pair->kind == PairKind::Contact &&
            pair->b->Raycast(FromBullet(shape.GetTransform().getOrigin() + way), FromBullet(-axis), reach, hit))
            reach = hit.distance;
    return reach;
}

/// Returns the ground's normal, averaged over the way that the wheel goes in this step: a ray finds how far the ground
/// really rises there. Taken as slopes that go on, the sides of a branch or a speed bump would throw a fast car into
/// the air.
static btVector3 GetFeltNormal(const ShapePair& ground, const btVector3& axis, btVector3 way) {
    const BulletShape& shape = *ground.a;
    const WheelGeometry& wheel = *shape.As<WheelGeometry>();
    const btManifoldPoint& contact = ground.manifold->getContactPoint(0);
    const btVector3& normal = contact.m_normalWorldOnB;
    if (normal.dot(axis) < kSteepestGround) return axis;
    const float riseOfSlope = -normal.dot(way) / normal.dot(axis);
    if (std::abs(riseOfSlope) < kSmallRise * wheel.radius) return normal;
    const float height = wheel.radius + wheel.suspensionTravel + contact.getDistance();
    const float reach = height + std::max(-riseOfSlope, 0.0f);
    const float rise = height - MeasureHeightAhead(shape, way, axis, reach);
    way += axis * std::min(rise, std::max(riseOfSlope, 0.0f));
    return (normal - way * (normal.dot(way) / way.length2())).normalized();
}

void WriteWheelRows(const ShapePair& ground, RowWriter& writer) {
    BulletShape& shape = *ground.a;
    const WheelGeometry& wheel = *shape.As<WheelGeometry>();
    WheelState& state = shape.wheel;
    const btManifoldPoint& contact = ground.manifold->getContactPoint(0);
    const btVector3& point = contact.getPositionWorldOnB();
    const btVector3 axis = shape.GetTransform().getBasis().getColumn(1);
    btVector3 velocity = shape.actor.GetVelocityAt(point) - ground.b->actor.GetVelocityAt(point);
    velocity -= axis * axis.dot(velocity);
    state.groundSpeed = velocity.length();
    const btVector3 normal = GetFeltNormal(ground, axis, velocity * writer.GetSeconds());
    auto along = [&](const btVector3& direction) {
        return Jacobian::Along(ground.b->actor.GetSolverBody(), point, shape.actor.GetSolverBody(), point, direction);
    };

    float compression = -contact.getDistance();
    const float wayToStop = wheel.suspensionTravel - compression;
    // Short of the suspension's stop, the wheel approaches it at the slower of two speeds: along the ground's normal,
    // or along its own axis. Otherwise, a log would throw the car up before the wheel is on it.
    const Jacobian climbing = -along(normal), sinking = -along(axis);
    const bool onlySinks = wayToStop > 0 && sinking.GetSpeed() < climbing.GetSpeed();
    writer.Limit(onlySinks ? sinking : climbing, -wayToStop, {}, state.stopImpulse);
    if (compression < 0) {
        state.springImpulse = state.longitudinalImpulse = state.lateralImpulse = 0;
        return;
    }
    const Spring& suspension = wheel.suspension;
    // Ground that a script moves has no velocity, so its way is added to the spring's. Otherwise, a lift that goes up
    // would press the car down.
    const float groundWay = -ground.scripted.way.dot(normal);
    const float extension = suspension.target * wheel.suspensionTravel - compression + groundWay;
    const float groundSpeed = groundWay / writer.GetSeconds();
    // The spring itself damps by its stiffness times the step, so that a car without dampers soon stops rocking, too.
    const float damper = suspension.damper + suspension.spring * writer.GetSeconds();
    writer.Spring(along(normal), extension, groundSpeed, suspension.spring, damper, 0, kUnlimited, state.springImpulse);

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
