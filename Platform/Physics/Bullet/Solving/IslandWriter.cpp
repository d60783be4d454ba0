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
    scriptSpeed = 0;
    for (const BulletActor* actor : actors) WriteBody(*actor); // first, so that each has the same index in the island
    assert(island.bodies.size() == actors.size() && "an actor was added twice");
    for (ShapePair* pair : pairs) WritePair(*pair);
    m_LoadSharing.Apply(island);
    m_Obstacles.List(island, actors, joints);
    // Sweeps satisfy later rows better, so anchored joints come last: a rope keeps up with the hand that draws it, and
    // gives way at its other end.
    std::ranges::partition(joints, [](const JointSpan& span) { return !span.joint->IsAnchored(); });
    m_TornBodies.Find(island, actors, joints, m_Obstacles.GetWallContacts());
    m_TornBodies.LetSlide(island, actors, m_Obstacles.GetWallContacts());
    FindLoops();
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

/// Lets a joint or a wheel push and pull at what carries its body. Returns how fast that body moves by itself along the
/// Jacobian.
static float PassToBearer(BulletActor* rider, const BulletActor* bearer, btRigidBody*& body, const btVector3& linear,
                          btVector3& angular) {
    if (bearer == rider) return 0;
    const btVector3 center = body->getCenterOfMassPosition();
    const btVector3 ownVelocity = rider->GetOwnVelocityAt(center);
    const float ownSpeed = linear.dot(ownVelocity) + angular.dot(rider->GetOwnSpin());
    body = &bearer->GetSolverBody();
    angular += (center - body->getCenterOfMassPosition()).cross(linear);
    return ownSpeed;
}

void IslandWriter::WritePair(ShapePair& pair) {
    if (pair.a->As<WheelGeometry>()) {
        if (FindWheelGround(*pair.a) == &pair) WriteWheel(pair);
        return;
    }
    for (int i = 0; i < pair.GetPointCount(); ++i) WritePoint(pair, pair.manifold->getContactPoint(i));
}

void IslandWriter::WriteWheel(const ShapePair& ground) {
    const size_t firstRow = rows.size();
    RowWriter writer(rows, m_Seconds);
    WriteWheelRows(ground, writer);
    BulletActor& actor = ground.b->actor;
    for (Row& row : std::span(rows).subspan(firstRow)) {
        Jacobian& jacobian = row.jacobian;
        row.targetSpeed += PassToBearer(&actor, &actor.GetBearer(), jacobian.a, jacobian.linear, jacobian.angularA);
    }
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

/// Limits how hard a contact of a limb, which moves by itself, lifts the body that bears it. Otherwise, a sword that
/// strikes a crate from above would throw its hero up. It sinks in instead, and doesn't lift him out again.
void IslandWriter::LetLimbSink(const ShapePair& pair, BulletActor& limb, const btVector3& push, ContactRows& contact) {
    constexpr float kStampSpeed = 0.5f; // in m/s. If it is too small, heroes sink into the crates that they walk on
    constexpr float kSunkDepth = 0.05f; // in metres. If it is too small, heroes whose feet reach too low sink, too
    constexpr float kMostLift = 0.9f;   // in the hero's weight
    const BulletActor& hero = limb.GetBearer();
    if (&hero == &limb) return;
    const btVector3 gravity = ToBullet(m_Scene.GetGravity());
    const float lift = -push.dot(gravity), leastLift = gravity.length() / 2;
    if (lift < -leastLift) return; // what rests on the limb needs its friction
    const btVector3 ownVelocity = limb.GetOwnVelocityAt(contact.point->m_positionWorldOnB);
    const bool strikes = -ownVelocity.dot(push) > kStampSpeed;
    const bool sinks = lift > leastLift && (strikes || contact.point->getDistance() < -kSunkDepth);
    const bool comesDown = ownVelocity.dot(gravity) > kStampSpeed * gravity.length();
    const bool isNew = contact.point->m_appliedImpulse == 0; // what the limb already holds keeps its friction
    if (sinks || (comesDown && isNew)) contact.friction[0] = contact.friction[1] = 0;
    if (!sinks) return;
    const float mostForce = kMostLift * hero.GetMass() * gravity.length2() / (lift * float(pair.GetPointCount()));
    contact.maxImpulse = std::min(contact.maxImpulse, mostForce * m_Seconds);
}

void IslandWriter::WritePoint(const ShapePair& pair, btManifoldPoint& point) {
    BulletActor &actorA = pair.a->actor, &actorB = pair.b->actor;
    const BulletActor &bearerOfA = actorA.GetBearer(), &bearerOfB = actorB.GetBearer();
    btRigidBody &a = bearerOfA.GetSolverBody(), &b = bearerOfB.GetSolverBody();
    const btVector3 ownVelocity =
        actorA.GetOwnVelocityAt(point.m_positionWorldOnA) - actorB.GetOwnVelocityAt(point.m_positionWorldOnB);
    const btVector3 velocity = bearerOfA.GetVelocityAt(point.m_positionWorldOnA) -
                               bearerOfB.GetVelocityAt(point.m_positionWorldOnB) + ownVelocity;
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
    prepare(contact.normal, point.m_normalWorldOnB);
    contact.maxImpulse = m_Seconds * std::min(GetMostLift(pair.a->actor, pair.b->actor, point.m_normalWorldOnB),
                                              GetMostLift(pair.b->actor, pair.a->actor, -point.m_normalWorldOnB));
    const btVector3 lastFriction = GetFrictionImpulse(point);
    const btVector3 slide = GetTurnOfVelocity(a, b, m_Seconds) - ownVelocity;
    for (int axis = 0; axis < 2; ++axis) {
        prepare(contact.sideways[axis], grip.sideways[axis]);
        contact.sideways[axis].impulse = lastFriction.dot(grip.sideways[axis]);
        contact.sideways[axis].targetSpeed = slide.dot(grip.sideways[axis]);
        contact.friction[axis] = grip.friction[axis];
    }
    LetLimbSink(pair, actorA, point.m_normalWorldOnB, contact);
    LetLimbSink(pair, actorB, -point.m_normalWorldOnB, contact);
    contact.normal.impulse = std::min(point.m_appliedImpulse, contact.maxImpulse);
    contact.ownSpeed = ownVelocity.dot(point.m_normalWorldOnB);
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
    const float newOverlap = std::clamp(-contact.distance, 0.0f, pair.scripted.newOverlap);
    contact.distance -= newOverlap * (1 / kOverlapReduction - 1);
    contact.correctionSpeed = -contact.distance * (contact.distance < 0 ? kOverlapReduction : 1) / m_Seconds;
    contact.SetTargetSeparationSpeed(-std::max(contact.distance, 0.0f) / m_Seconds);
    const float retreat = contact.retreatSpeed = pair.scripted.GetRetreat(contact.point->m_normalWorldOnB) / m_Seconds;
    scriptSpeed = std::max({scriptSpeed, newOverlap / m_Seconds, retreat});
    approach -= retreat;
    contact.bounceSpeed = 0;
    if (restitution == 0 || approach <= m_Scene.settings.bounceThreshold) return;

    // Gravity speeds a ball up on the rest of its way to the surface, and slows it down before it moves away. Without
    // both, one that loses nothing by its material would lose a tenth of its height each time.
    // Only gravity goes on in this way. With a script's push in the same step, a ball that it drives into the ground
    // would leave faster than it came.
    const float most = ToBullet(m_Scene.GetGravity()).length() * m_Seconds;
    const float gain = // in a whole step
        std::clamp(-contact.GetSeparationSpeed(island.bodies.data()) - retreat - approach, -most, most);
    const float meanApproach = approach + gain / 2;
    const float impactSquared = meanApproach * meanApproach + 2 * gain * std::max(contact.distance, 0.0f) / m_Seconds;
    const float impact = std::sqrt(std::max(impactSquared, 0.0f));
    contact.bounceSpeed = std::max(impact * restitution + gain / 2 - retreat, 0.0f);
}

/// Marks the joints that close loops of such joints that lock turns. What doesn't move counts as a single body. Springs
/// and ropes leave the others to hold all: if an arm gave way to a spring that draws it up, it would hang down.
void IslandWriter::FindLoops() {
    if (joints.empty()) return;
    const int ground = int(actors.size());
    const auto getIndex = [=](const BulletActor* actor) {
        const int index = actor ? actor->GetSolverBody().getCompanionId() : -1;
        return index >= 0 ? std::min(index, ground) : ground;
    };
    const auto closesLoop = [&](const BulletJoint& joint) {
        return joint.LocksTurns() && !m_JoinedBodies.Join(getIndex(joint.GetActor(0)), getIndex(joint.GetActor(1)));
    };
    m_JoinedBodies.Clear(actors.size() + 1);
    for (JointSpan& span : joints) span.closesLoop = closesLoop(*span.joint);
    if (std::ranges::none_of(joints, &JointSpan::closesLoop)) return;
    m_JoinedBodies.Clear(actors.size() + 1);
    for (JointSpan& span : std::views::reverse(joints)) span.sharesPull = closesLoop(*span.joint);
}

void IslandWriter::WriteJoint(JointSpan& span) {
    BulletJoint& joint = *span.joint;
    const bool isHinge = std::holds_alternative<RevoluteJointDesc>(joint.GetDesc().kind);
    const bool isLimb = joint.GetActor(0) && joint.GetActor(1) && !isHinge;
    const bool isTornLimb =
        isLimb && (m_TornBodies.Contains(*joint.GetActor(0)) || m_TornBodies.Contains(*joint.GetActor(1)));
    span.firstRow = rows.size();
    const std::span<const Wall> walls = m_Obstacles.FindWalls(joint);
    RowWriter writer(rows, m_Seconds, walls, joint.GetGive(span));
    joint.WriteRows(writer, m_Scene.immovableBody);
    for (Row& row : std::span(rows).subspan(span.firstRow)) {
        Jacobian& jacobian = row.jacobian;
        row.targetSpeed +=
            PassToBearer(joint.GetActor(0), joint.GetBearer(0), jacobian.a, jacobian.linear, jacobian.angularA);
        row.targetSpeed -=
            PassToBearer(joint.GetActor(1), joint.GetBearer(1), jacobian.b, jacobian.linear, jacobian.angularB);
        const bool limitsAngle = row.isLimit && jacobian.linear.isZero();
        // The angular limits of torn limbs give way, so that their joints hold together. Hinges keep theirs: a door
        // stays shut, whatever a hand presses against it.
        if (isTornLimb && limitsAngle) row.minImpulse = 0;
    }
    span.rowCount = rows.size() - span.firstRow;
    joint.YieldToWalls(std::span(rows).subspan(span.firstRow), walls);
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

/// Whether the bodies fall in this step, rather than something bearing most of their weight.
bool IslandWriter::IsFalling() const {
    const btVector3 gravity = ToBullet(m_Scene.GetGravity());
    float gain = 0, mostGain = 0; // of momentum along gravity, times gravity
    for (size_t i = 0; i < actors.size(); ++i) {
        const btVector3 start = actors[i]->GetSolverBody().getLinearVelocity();
        gain += gravity.dot(FromLanes(island.bodies[i].velocity) - start) * actors[i]->GetMass();
        mostGain += gravity.length2() * m_Seconds * actors[i]->GetMass();
    }
    return gain > mostGain / 2;
}

void IslandWriter::KeepImpulses() {
    for (size_t i = 0; i < rows.size(); ++i) *rows[i].impulse = island.joints[i].row.impulse;
    // Bodies that fall after ground that a script lowers will soon land again, and start from their last landing's
    // impulses then.
    if (scriptSpeed > 0 && IsFalling()) return;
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
