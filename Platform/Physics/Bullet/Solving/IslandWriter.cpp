#include "Platform/Physics/Bullet/Solving/IslandWriter.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Solving/Friction.h"
#include "Platform/Physics/Bullet/Wheels.h"
#include "Platform/Physics/Sdk.h"
#include <algorithm>
#include <cassert>
#include <ranges>

namespace PhysicsKit {

/// The overlap of resting shapes, as a part of the skin width. With 0, rounding would end and renew their contacts.
static constexpr float kRestingOverlap = 0.25f;
/// Smaller errors of a contact's distance are left alone, in metres: correcting mere rounding would never end.
static constexpr float kStillDistance = 1e-5f;
/// The part of an overlap that one step removes. If it is too large, piles shake; if too small, bodies look soft.
static constexpr float kOverlapReduction = 0.2f;
/// The part of its momentum that the steadying inertia loses in a step. If it is too small, taut links quiver for
/// minutes; if too large, wrecking balls come to rest.
static constexpr float kSteadyingDrag = 0.1f;

void IslandWriter::Write(float seconds) {
    m_Seconds = seconds;
    for (const BulletActor* actor : actors) WriteBody(*actor); // first, so that each has the same index in the island
    assert(island.bodies.size() == actors.size() && "an actor was added twice");
    for (ShapePair* pair : pairs) WritePair(*pair);
    for (JointSpan& span : joints) WriteJoint(span);
    for (const Row& row : rows) WriteRow(row);
}

/// Returns the body's index in the island, and adds it at its first use.
int IslandWriter::FindOrAddBody(btRigidBody& body) {
    int index = body.getCompanionId();
    if (index >= 0) return index;
    index = int(m_Bodies.size());
    body.setCompanionId(index);
    m_Bodies.push_back(&body);
    SolverBody& added = island.bodies.emplace_back();
    added.velocity = ToLanes(body.getLinearVelocity());
    added.spin = ToLanes(body.getAngularVelocity());
    added.inertia = added.inverseInertia = btMatrix3x3(0, 0, 0, 0, 0, 0, 0, 0, 0);
    return index;
}

void IslandWriter::WriteBody(const BulletActor& actor) {
    const btRigidBody& rigidBody = actor.GetSolverBody();
    SolverBody& body = island.bodies[size_t(FindOrAddBody(actor.GetSolverBody()))];
    body.isMovable = true;
    body.velocity = ToLanes(actor.freeVelocity);
    body.inverseMass = ToLanes(rigidBody.getLinearFactor() * rigidBody.getInvMass());

    const btMatrix3x3& axes = rigidBody.getWorldTransform().getBasis();
    btVector3 moments = UniformVector(1) / rigidBody.getInvInertiaDiagLocal() + UniformVector(actor.steadyInertia);
    btVector3 free = rigidBody.getAngularFactor();
    body.inertia = axes.scaled(moments) * axes.transpose();
    btMatrix3x3 inverse = axes.scaled(UniformVector(1) / moments) * axes.transpose();
    for (int i = 0; i < 3; ++i) body.inverseInertia[i] = inverse[i] * free * free[i];

    // The square spares what hardly needs steadying, such as the bob of a pendulum.
    const btVector3 steadiedSpin = inverse * (inverse * actor.freeSpin) * (actor.steadyInertia * actor.steadyInertia);
    body.spin = ToLanes(actor.freeSpin - steadiedSpin * kSteadyingDrag);
}

/// Where a push turns neither body, as below a crate that can't tilt, all points bear the same. One corner would bear
/// all otherwise, and friction would turn the crate round it for ever.
static void ShareLoad(std::span<ContactRows> points) {
    float load = 0;
    for (const ContactRows& point : points) {
        if (Sum(point.normal.spinOfA * point.normal.spinOfA + point.normal.spinOfB * point.normal.spinOfB) > 0) return;
        if (Sum(point.normal.linear * points[0].normal.linear) < 0.99f) return;     // a mesh may be both floor and wall
        if (std::abs(point.distance - points[0].distance) > kStillDistance) return; // the lowest corner bears all
        load += point.normal.impulse;
    }
    for (ContactRows& point : points) {
        point.normal.impulse = load / float(points.size());
        point.normal.mass /= float(points.size());
    }
}

void IslandWriter::WritePair(ShapePair& pair) {
    if (pair.a->As<WheelGeometry>()) {
        if (FindWheelGround(*pair.a) == &pair) WriteWheel(pair);
        return;
    }
    const size_t first = island.contacts.size();
    for (int i = 0; i < pair.GetPointCount(); ++i) WritePoint(pair, pair.manifold->getContactPoint(i));
    ShareLoad(std::span(island.contacts).subspan(first));
}

void IslandWriter::WriteWheel(const ShapePair& ground) {
    RowWriter writer(rows, m_Seconds);
    WriteWheelRows(ground, writer);
    m_WheelGrounds.push_back(&ground);
}

/// Two bodies that turn together go round each other. Returns how much the first one's velocity, as seen from the
/// second, changes in half a step by that. Without it, what rides on a turning platform would creep outwards, along the
/// tangents.
static btVector3 GetTurnOfVelocity(const btRigidBody& a, const btRigidBody& b, float seconds) {
    const btVector3 &spinOfA = a.getAngularVelocity(), &spinOfB = b.getAngularVelocity();
    // The faster body may also turn by itself, as a ball does that rolls on a platform.
    const btVector3& common = spinOfA.length2() < spinOfB.length2() ? spinOfA : spinOfB;
    return common.cross(common.cross(a.getCenterOfMassPosition() - b.getCenterOfMassPosition())) * (seconds / 2);
}

void IslandWriter::WritePoint(const ShapePair& pair, btManifoldPoint& point) {
    const BulletActor &actorA = pair.a->actor, &actorB = pair.b->actor;
    btRigidBody &a = actorA.GetSolverBody(), &b = actorB.GetSolverBody();
    const btVector3 velocity =
        actorA.GetVelocityAt(point.m_positionWorldOnA) - actorB.GetVelocityAt(point.m_positionWorldOnB);
    const Grip grip = FindGrip(m_Scene, pair, point, velocity);

    ContactRows& contact = island.contacts.emplace_back();
    contact.point = &point;
    int indexOfA = FindOrAddBody(a);
    int indexOfB = FindOrAddBody(b);
    auto prepare = [&](SolverRow& row, const btVector3& direction) {
        row.a = indexOfB; // the normal points from B to A
        row.b = indexOfA;
        row.Prepare(Jacobian::Along(b, point.m_positionWorldOnB, a, point.m_positionWorldOnA, direction),
                    island.bodies.data());
    };
    contact.armOfA = ToLanes(point.m_positionWorldOnB - b.getCenterOfMassPosition());
    contact.armOfB = ToLanes(point.m_positionWorldOnA - a.getCenterOfMassPosition());
    prepare(contact.normal, point.m_normalWorldOnB);
    const btVector3 lastFriction = GetFrictionImpulse(point);
    const btVector3 slide = GetTurnOfVelocity(a, b, m_Seconds);
    for (int axis = 0; axis < 2; ++axis) {
        prepare(contact.sideways[axis], grip.sideways[axis]);
        contact.sideways[axis].impulse = lastFriction.dot(grip.sideways[axis]);
        contact.sideways[axis].targetSpeed = slide.dot(grip.sideways[axis]);
        contact.friction[axis] = grip.friction[axis];
    }
    contact.normal.impulse = point.m_appliedImpulse;
    WriteDistance(contact, pair, -velocity.dot(point.m_normalWorldOnB), grip.restitution);
}

/// Fills how far apart the surfaces are, and how fast they may approach each other and bounce.
void IslandWriter::WriteDistance(ContactRows& contact, const ShapePair& pair, float approach, float restitution) {
    // Bullet keeps contacts up to a distance that follows the smaller shape's size. Dice would sink visibly with more.
    contact.distance = contact.point->getDistance() + std::min(m_Scene.settings.skinWidth * kRestingOverlap,
                                                               pair.manifold->getContactBreakingThreshold());
    if (std::abs(contact.distance) < kStillDistance) contact.distance = 0;
    // One step removes the overlap that a script has just made by moving a transform. Otherwise, crates would sink into
    // lifts, and heroes walk through walls. With older overlaps too, a finger that drags a crate would blow up piles.
    const float newOverlap = std::clamp(-contact.distance, 0.0f, pair.newOverlap);
    contact.distance -= newOverlap * (1 / kOverlapReduction - 1);
    contact.correctionSpeed = -contact.distance * (contact.distance < 0 ? kOverlapReduction : 1) / m_Seconds;
    contact.SetTargetSeparationSpeed(-std::max(contact.distance, 0.0f) / m_Seconds);
    contact.bounceSpeed = 0;
    if (restitution == 0 || approach <= m_Scene.settings.bounceThreshold) return;

    // Gravity speeds a ball up on the rest of its way to the surface, and slows it down before it moves away. Without
    // both, one that loses nothing by its material would lose a tenth of its height each time.
    // Only gravity goes on in this way. With a script's push in the same step, a ball that it drives into the ground
    // would leave faster than it came.
    const float most = ToBullet(m_Scene.GetGravity()).length() * m_Seconds;
    const float gain = // in a whole step
        std::clamp(-contact.GetSeparationSpeed(island.bodies.data()) - approach, -most, most);
    const float meanApproach = approach + gain / 2;
    const float impactSquared = meanApproach * meanApproach + 2 * gain * std::max(contact.distance, 0.0f) / m_Seconds;
    const float impact = std::sqrt(std::max(impactSquared, 0.0f));
    contact.bounceSpeed = std::max(impact * restitution + gain / 2, 0.0f);
}

void IslandWriter::WriteJoint(JointSpan& span) {
    BulletJoint& joint = *span.joint;
    span.firstRow = rows.size();
    RowWriter writer(rows, m_Seconds);
    joint.WriteRows(writer, m_Scene.immovableBody);
    span.rowCount = rows.size() - span.firstRow;
    joint.LimitRowsToBreakingLoad(std::span(rows).subspan(span.firstRow), m_Seconds);
}

void IslandWriter::WriteRow(const Row& asked) {
    JointRow& joint = island.joints.emplace_back();
    joint.row.a = FindOrAddBody(*asked.jacobian.a);
    joint.row.b = FindOrAddBody(*asked.jacobian.b);
    joint.row.softness = asked.softness;
    joint.row.targetSpeed = asked.targetSpeed;
    joint.row.Prepare(asked.jacobian, island.bodies.data());
    joint.minImpulse = asked.minImpulse;
    joint.maxImpulse = asked.maxImpulse;
    joint.bounces = asked.bounceSpeed < 0;
    bool canStart = joint.row.mass > 0 && std::isfinite(*asked.impulse);
    joint.row.impulse = canStart ? btClamped(*asked.impulse, asked.minImpulse, asked.maxImpulse) : 0;
}

void IslandWriter::KeepImpulses() {
    for (size_t i = 0; i < rows.size(); ++i) *rows[i].impulse = island.joints[i].row.impulse;
    for (const ContactRows& contact : island.contacts) {
        contact.point->m_appliedImpulse = contact.normal.impulse;
        btVector3 friction = ZeroVector();
        for (const SolverRow& row : contact.sideways) friction += FromLanes(row.linear) * row.impulse;
        KeepFrictionImpulse(*contact.point, friction);
    }
}

void IslandWriter::KeepResults() {
    KeepImpulses();
    for (size_t i = 0; i < actors.size(); ++i)
        actors[i]->SetVelocities(FromLanes(island.bodies[i].velocity), FromLanes(island.bodies[i].spin));
    for (ShapePair* pair : pairs)
        for (int i = 0; i < pair->GetPointCount(); ++i)
            if (pair->manifold->getContactPoint(i).m_appliedImpulse > 0)
                pair->isTouching = true; // a fast body may bounce from outside the skin width
    for (const ShapePair* ground : m_WheelGrounds) SpinWheel(*ground);
    for (const JointSpan& span : joints)
        span.joint->MeasureLoad(std::span(rows).subspan(span.firstRow, span.rowCount), m_Seconds);
    for (btRigidBody* body : m_Bodies) body->setCompanionId(-1);
    actors.clear();
    pairs.clear();
    joints.clear();
    island.bodies.clear();
    island.joints.clear();
    island.contacts.clear();
    m_Bodies.clear();
    rows.clear();
    m_WheelGrounds.clear();
}

} // namespace PhysicsKit
