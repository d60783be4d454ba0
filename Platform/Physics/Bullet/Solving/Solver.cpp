#include "Platform/Physics/Bullet/Solving/Solver.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Solving/Friction.h"
#include "Platform/Physics/Bullet/Wheels.h"
#include "Platform/Physics/Sdk.h"
#include <cassert>

namespace PhysicsKit {

/// The overlap of resting shapes, as a part of the skin width. With 0, rounding would end and renew their contacts.
static constexpr float kRestingOverlap = 0.25f;
/// Smaller errors of a contact's distance are left alone, in metres: correcting mere rounding would never end.
static constexpr float kStillDistance = 1e-5f;
/// The part of an overlap that one step removes. If it is too large, piles shake; if too small, bodies look soft.
static constexpr float kOverlapReduction = 0.2f;
/// Sweeps for each of BodyDesc::solverIterations. With one, heaps of balls never fall asleep.
static constexpr int kSweepsPerIteration = 2;
/// More sweeps where a script has moved shapes into others, by this factor: the last step's impulses help less there.
/// If it is too small, heroes sink into heaps that they push.
static constexpr int kSweepsForPush = 3;
/// More sweeps where a script has moved shapes away from others, which then land without any last impulses. If it is
/// too small, heaps fall over on lifts that go down.
static constexpr int kSweepsForRetreat = 8;
/// Direct solutions among the sweeps of one Iterate. The second helps towers that rock; it is skipped if they rest.
static constexpr int kDirectSolves = 2;
/// Iterations are enough for the second solution of as many loose bodies. If it is too large, towers rock until they
/// fall.
static constexpr size_t kBodiesOfLowStack = 6;
/// The part of its last friction from which a heap starts. If it is too large, walls of bricks bounce until they fall;
/// if too small, they spread. The last loads are kept: with less, walls would sag, and creep down slopes.
static constexpr float kFrictionKeptInHeap = 0.7f;
/// A heap whose last impulses still fit this well keeps its friction, too.
static constexpr float kSlopeOfSolution = 0.01f;
/// The least part of their steadying inertia that bodies keep in a step. If it is too small, ropes whip about as they
/// become taut; if too large, one that has lost its load swings back late.
static constexpr float kKeptSteadyInertia = 0.95f;
/// The part of its momentum that the steadying inertia loses in a step. If it is too small, taut links quiver for
/// minutes; if too large, wrecking balls come to rest.
static constexpr float kSteadyingDrag = 0.1f;
static constexpr float kLeastSteadyInertia = 1e-9f; // in kg m^2. What falls below it is gone: denormal numbers are slow

void Solver::SolveIsland(float seconds) {
    assert(seconds > 0);
    m_Seconds = seconds;
    if (m_Pairs.empty() && m_Joints.empty()) return MoveFreely();

    int iterations = 0;
    for (const BulletActor* actor : m_Actors) { // first, so that each has the same index in m_Island.bodies
        PrepareBody(*actor);
        iterations = std::max(iterations, actor->GetSolverIterations());
    }
    assert(m_Island.bodies.size() == m_Actors.size() && "an actor was added twice");
    for (ShapePair* pair : m_Pairs) PreparePair(*pair);
    for (JointSpan& span : m_Joints) PrepareJoint(span);
    for (const Row& row : m_Rows) PrepareRow(row);
    m_SolvesDirectly = m_DirectSolver.Plan(m_Island);
    const int sweeps = iterations * kSweepsPerIteration;
    const int fewSweeps = (sweeps + 2) / 3; // enough for a solution that starts from a similar one
    const int manySweeps = sweeps - fewSweeps;
    const float pushSpeed = std::exchange(m_PushSpeed, 0.0f);
    const bool retreats = std::exchange(m_Retreats, false);
    const bool startsAnew = pushSpeed > 0 || retreats || !m_Island.joints.empty();

    WarmStart();
    if (startsAnew) m_Uncorrected = m_Island;
    SetTargetsWithCorrection();
    if (pushSpeed > 0) LiftLoads(pushSpeed);
    Iterate(manySweeps * (pushSpeed > 0 ? kSweepsForPush : retreats ? kSweepsForRetreat : 1));
    MoveBodies();
    SteadyBodies();
    SetTargetsWithoutCorrection();
    if (startsAnew)
        ForgetCorrection();
    else if (m_Actors.size() <= kBodiesOfLowStack)
        m_SolvesDirectly = false;
    Iterate(manySweeps);
    BounceOffLimits(fewSweeps);
    Bounce(fewSweeps);
    KeepImpulses();
    Finish();
}

void Solver::MoveFreely() {
    for (BulletActor* actor : m_Actors) {
        actor->SetVelocities(actor->freeVelocity, actor->freeSpin);
        actor->shift = actor->freeVelocity * m_Seconds;
        actor->turn = actor->freeSpin * m_Seconds;
        actor->steadyInertia = 0;
    }
    m_Actors.clear();
}

/// Returns the body's index in the island, and adds it at its first use.
int Solver::FindOrAddBody(btRigidBody& body) {
    int index = body.getCompanionId();
    if (index >= 0) return index;
    index = int(m_Bodies.size());
    body.setCompanionId(index);
    m_Bodies.push_back(&body);
    SolverBody& added = m_Island.bodies.emplace_back();
    added.velocity = ToLanes(body.getLinearVelocity());
    added.spin = ToLanes(body.getAngularVelocity());
    added.inertia = added.inverseInertia = btMatrix3x3(0, 0, 0, 0, 0, 0, 0, 0, 0);
    return index;
}

void Solver::PrepareBody(const BulletActor& actor) {
    const btRigidBody& rigidBody = actor.GetSolverBody();
    SolverBody& body = m_Island.bodies[size_t(FindOrAddBody(actor.GetSolverBody()))];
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

void Solver::PreparePair(ShapePair& pair) {
    if (!pair.a->As<WheelGeometry>()) {
        for (int i = 0; i < pair.GetPointCount(); ++i) PreparePoint(pair, pair.manifold->getContactPoint(i));
        pair.teleported = 0;
        return;
    }
    if (FindWheelGround(*pair.a) != &pair) return;
    const size_t firstRow = m_Rows.size();
    RowWriter writer(m_Rows, m_Seconds);
    WriteWheelRows(pair, writer);
    BulletActor& ground = pair.b->actor;
    for (Row& row : std::span(m_Rows).subspan(firstRow)) {
        Jacobian& jacobian = row.jacobian;
        row.targetSpeed += PassToBearer(&ground, &ground.GetBearer(), jacobian.a, jacobian.linear, jacobian.angularA);
    }
    m_WheelGrounds.push_back(&pair);
}

/// Returns how much the mean velocity of a spinning body's point, over a step, differs from that at its start.
static btVector3 GetTurnOfVelocity(const btRigidBody& body, const btVector3& point, float seconds) {
    const btVector3& spin = body.getAngularVelocity();
    return spin.cross(spin.cross(point - body.getCenterOfMassPosition())) * (seconds / 2);
}

void Solver::PreparePoint(const ShapePair& pair, btManifoldPoint& point) {
    BulletActor &actorA = pair.a->actor, &actorB = pair.b->actor;
    const BulletActor &bearerOfA = actorA.GetBearer(), &bearerOfB = actorB.GetBearer();
    btRigidBody &a = bearerOfA.GetSolverBody(), &b = bearerOfB.GetSolverBody();
    const btVector3 ownVelocity =
        actorA.GetOwnVelocityAt(point.m_positionWorldOnA) - actorB.GetOwnVelocityAt(point.m_positionWorldOnB);
    const btVector3 velocity = bearerOfA.GetVelocityAt(point.m_positionWorldOnA) -
                               bearerOfB.GetVelocityAt(point.m_positionWorldOnB) + ownVelocity;
    const Grip grip = FindGrip(m_Scene, pair, point, velocity);

    ContactRows& contact = m_Island.contacts.emplace_back();
    contact.point = &point;
    int indexOfA = FindOrAddBody(a);
    int indexOfB = FindOrAddBody(b);
    auto prepare = [&](SolverRow& row, const btVector3& direction) {
        row.a = indexOfB; // the normal points from B to A
        row.b = indexOfA;
        row.Prepare(Jacobian::Along(b, point.m_positionWorldOnB, a, point.m_positionWorldOnA, direction),
                    m_Island.bodies.data());
    };
    prepare(contact.normal, point.m_normalWorldOnB);
    contact.maxImpulse = m_Seconds * std::min(GetMostLift(pair.a->actor, pair.b->actor, point.m_normalWorldOnB),
                                              GetMostLift(pair.b->actor, pair.a->actor, -point.m_normalWorldOnB));
    contact.normal.impulse = std::min(point.m_appliedImpulse, contact.maxImpulse);
    btVector3 lastFriction = GetFrictionImpulse(point);
    for (int axis = 0; axis < 2; ++axis) {
        prepare(contact.sideways[axis], grip.sideways[axis]);
        contact.sideways[axis].impulse = lastFriction.dot(grip.sideways[axis]);
        contact.sideways[axis].targetSpeed = -ownVelocity.dot(grip.sideways[axis]);
        contact.friction[axis] = grip.friction[axis];
    }
    contact.ownSpeed = ownVelocity.dot(point.m_normalWorldOnB);
    if (bearerOfA.IsKinematic() || bearerOfB.IsKinematic()) {
        // Otherwise what rides on a turning platform would creep outwards, along the tangents.
        const btVector3 inwards = GetTurnOfVelocity(b, point.m_positionWorldOnB, m_Seconds) -
                                  GetTurnOfVelocity(a, point.m_positionWorldOnA, m_Seconds);
        for (SolverRow& row : contact.sideways) row.targetSpeed = inwards.dot(FromLanes(row.linear));
    }

    // Bullet keeps contacts up to a distance that follows the smaller shape's size. Dice would sink visibly with more.
    contact.distance = point.getDistance() + std::min(m_Scene.settings.skinWidth * kRestingOverlap,
                                                      pair.manifold->getContactBreakingThreshold());
    if (std::abs(contact.distance) < kStillDistance) contact.distance = 0;
    // One step removes the overlap that a script has just made by moving a transform. Otherwise, crates would sink into
    // lifts, and heroes walk through walls. With older overlaps too, a finger that drags a crate would blow up piles.
    const float newOverlap = std::clamp(-contact.distance, 0.0f, pair.teleported);
    contact.distance -= newOverlap * (1 / kOverlapReduction - 1);
    contact.SetTargetSeparationSpeed(-std::max(contact.distance, 0.0f) / m_Seconds);
    const float retreat = contact.retreatSpeed = pair.GetRetreat(point.m_normalWorldOnB) / m_Seconds;
    m_PushSpeed = std::max(m_PushSpeed, newOverlap / m_Seconds);
    m_Retreats |= retreat > 0;
    const float approach = -velocity.dot(point.m_normalWorldOnB) - retreat;
    const bool bounces = approach > m_Scene.settings.bounceThreshold;
    contact.bounceSpeed = bounces ? std::max(approach * grip.restitution - retreat, 0.0f) : 0;
}

void Solver::PrepareJoint(JointSpan& span) {
    span.firstRow = m_Rows.size();
    RowWriter writer(m_Rows, m_Seconds);
    span.joint->WriteRows(writer, m_Scene.immovableBody);
    for (Row& row : std::span(m_Rows).subspan(span.firstRow)) {
        const BulletJoint& joint = *span.joint;
        Jacobian& jacobian = row.jacobian;
        row.targetSpeed +=
            PassToBearer(joint.GetActor(0), joint.GetBearer(0), jacobian.a, jacobian.linear, jacobian.angularA);
        row.targetSpeed -=
            PassToBearer(joint.GetActor(1), joint.GetBearer(1), jacobian.b, jacobian.linear, jacobian.angularB);
    }
    span.rowCount = m_Rows.size() - span.firstRow;
    span.joint->LimitRowsToBreakingLoad(std::span(m_Rows).subspan(span.firstRow), m_Seconds);
}

void Solver::PrepareRow(const Row& asked) {
    JointRow& joint = m_Island.joints.emplace_back();
    joint.row.a = FindOrAddBody(*asked.jacobian.a);
    joint.row.b = FindOrAddBody(*asked.jacobian.b);
    joint.row.softness = asked.softness;
    joint.row.targetSpeed = asked.targetSpeed;
    joint.row.Prepare(asked.jacobian, m_Island.bodies.data());
    joint.minImpulse = asked.minImpulse;
    joint.maxImpulse = asked.maxImpulse;
    joint.bounces = asked.bounceSpeed < 0;
    bool canStart = joint.row.mass > 0 && std::isfinite(*asked.impulse);
    joint.row.impulse = canStart ? btClamped(*asked.impulse, asked.minImpulse, asked.maxImpulse) : 0;
}

/// Starts from the last step's impulses.
void Solver::WarmStart() {
    SolverBody* bodies = m_Island.bodies.data();
    const bool isHeap = !m_SolvesDirectly && LiesOnFaces();
    const bool mayBeTooMuch = isHeap || MayFollowImpact();
    const float slopeAtNone = mayBeTooMuch ? GetSlope(0) : 0;
    ForEachRow(m_Island, [=](SolverRow& row) { row.Push(row.impulse, bodies); });
    if (!mayBeTooMuch) return;

    // This step needs only a small part of an impact's impulses. All of them would throw the bodies back, and limits
    // and contacts keep the solution from taking that away. The best part is where the slope is 0.
    const float slopeAtAll = GetSlope(1);
    const float part = slopeAtAll < 0 ? std::max(slopeAtNone / (slopeAtNone - slopeAtAll), 0.0f) : 1;
    // Iterations alone leave an error in a heap, which would add up: towers in it would sway for ever.
    const bool isSolved = std::abs(slopeAtAll) < kSlopeOfSolution * slopeAtNone;
    if (isHeap && !isSolved)
        for (ContactRows& contact : m_Island.contacts)
            for (SolverRow& row : contact.sideways) row.SetImpulse(row.impulse * kFrictionKeptInHeap, bodies);
    if (part < 1) ForEachRow(m_Island, [=](SolverRow& row) { row.SetImpulse(row.impulse * part, bodies); });
}

/// Whether most contacts are between faces, as in walls and towers, which rock. Balls and tumbled crates don't: a
/// smaller start would only keep them moving for longer.
bool Solver::LiesOnFaces() const {
    size_t touching = 0, onFaces = 0;
    for (const ShapePair* pair : m_Pairs) {
        touching += pair->GetPointCount() > 0;
        onFaces += pair->GetPointCount() > 2;
    }
    return onFaces * 2 > touching;
}

/// Whether the last impulses may be those of an impact.
bool Solver::MayFollowImpact() const {
    constexpr float kImpactSpeed = 1; // m/s that an impact gives to the island. If it is too small, bridges give way.
    if (m_DirectSolver.HasLoops()) {
        // Loose bodies need their last impulses all the same, since only the iterations solve loops.
        if (m_Joints.empty()) return false;
    } else {
        // An arm or a limb may have hit its limit. Among loops, and at a wheel's stop, a limit rather holds a load:
        // bridges would give way below it.
        for (const JointSpan& span : m_Joints)
            for (const Row& row : std::span(m_Rows).subspan(span.firstRow, span.rowCount))
                if (row.isLimit && *row.impulse != 0) return true;
    }
    float mass = 0, impulse = 0;
    for (const BulletActor* actor : m_Actors) mass += actor->GetMass();
    for (const ContactRows& contact : m_Island.contacts) impulse += contact.normal.impulse;
    return impulse > mass * kImpactSpeed;
}

/// How fast the solution gets better along the last impulses, where this part of them is applied.
float Solver::GetSlope(float part) const {
    float slope = 0;
    ForEachRow(m_Island, [&](const SolverRow& row) {
        slope +=
            row.impulse * (row.targetSpeed - row.GetSpeed(m_Island.bodies.data()) - row.softness * row.impulse * part);
    });
    return slope;
}

void Solver::SetTargetsWithCorrection() {
    for (size_t i = 0; i < m_Rows.size(); ++i)
        m_Island.joints[i].row.targetSpeed = m_Rows[i].targetSpeed + m_Rows[i].correctionSpeed;
    for (ContactRows& contact : m_Island.contacts)
        contact.SetTargetSeparationSpeed(-contact.distance * (contact.distance < 0 ? kOverlapReduction : 1) /
                                         m_Seconds);
}

/// What is short of its limit or of a surface may go on approaching it.
void Solver::SetTargetsWithoutCorrection() {
    for (size_t i = 0; i < m_Rows.size(); ++i)
        if (!m_Rows[i].isLimit || m_Island.joints[i].row.impulse != 0 || m_Island.joints[i].row.targetSpeed < 0)
            m_Island.joints[i].row.targetSpeed = m_Rows[i].targetSpeed;
    for (ContactRows& contact : m_Island.contacts) {
        bool willBounce = contact.bounceSpeed > 0 && contact.normal.impulse == 0;
        float distance = contact.distance + contact.GetSeparationSpeed(m_Island.bodies.data()) * m_Seconds;
        if (willBounce)
            contact.normal.targetSpeed = -kMaxMagnitude; // doesn't brake, and bounces in the next step
        else
            contact.SetTargetSeparationSpeed(-std::max(distance, 0.0f) / m_Seconds - contact.retreatSpeed);
    }
}

/// Starts the second solution from the impulses before the first. Joints that hold the same body correct their rounding
/// against each other, and the impulses of that could break them.
void Solver::ForgetCorrection() {
    for (size_t i = 0; i < m_Island.joints.size(); ++i)
        m_Uncorrected.joints[i].row.targetSpeed = m_Island.joints[i].row.targetSpeed;
    for (size_t i = 0; i < m_Island.contacts.size(); ++i)
        m_Uncorrected.contacts[i].normal.targetSpeed = m_Island.contacts[i].normal.targetSpeed;
    std::swap(m_Island, m_Uncorrected);
}

void Solver::Iterate(int sweeps) {
    int directSolves = m_SolvesDirectly ? kDirectSolves : 0;
    for (int i = 0; i < sweeps; ++i) {
        if (!m_Island.Sweep()) return;
        if (i < directSolves && m_DirectSolver.Solve(m_Island)) directSolves = 0;
    }
}

/// Takes along what stands on a lift that a script moves at this speed. That needs the impulses that bear the weight,
/// many times over: from the bottom of a heap, the sweeps would take too long to reach its top.
void Solver::LiftLoads(float speed) {
    const float fall = ToBullet(m_Scene.GetGravity()).length() * m_Seconds; // in m/s
    const float slopeAtOnce = GetSlope(1);
    if (fall == 0 || slopeAtOnce <= 0) return;
    SolverBody* bodies = m_Island.bodies.data();
    ForEachRow(m_Island, [=](SolverRow& row) { row.Push(row.impulse, bodies); });
    const float slopeAtTwice = GetSlope(2);
    // What is jammed would take any push without moving, so that the slope stays the same.
    const float most = speed / fall;
    const float more = slopeAtOnce / std::max(slopeAtOnce - slopeAtTwice, slopeAtOnce / most);
    ForEachRow(m_Island, [=](SolverRow& row) {
        row.Push(row.impulse * (more - 1), bodies);
        row.impulse *= 1 + more;
    });
}

void Solver::MoveBodies() {
    for (size_t i = 0; i < m_Actors.size(); ++i) {
        m_Actors[i]->shift = FromLanes(m_Island.bodies[i].velocity) * m_Seconds;
        m_Actors[i]->turn = FromLanes(m_Island.bodies[i].spin) * m_Seconds;
    }
}

/// Prepares the next step for the pull of the joints. That of the correction counts as well: a script that moves a
/// crane in jerks pulls far harder at its rope than the load does. The inertia falls only slowly: if it went up and
/// down with the pull, it would feed the links' quivering.
void Solver::SteadyBodies() {
    for (BulletActor* actor : m_Actors) actor->lastSteadyInertia = std::exchange(actor->steadyInertia, 0.0f);
    for (const JointSpan& span : m_Joints) {
        btVector3 impulse = ZeroVector();
        for (size_t i = span.firstRow; i < span.firstRow + span.rowCount; ++i)
            impulse += m_Rows[i].jacobian.linear * m_Island.joints[i].row.impulse;
        span.joint->SteadyActors(impulse / m_Seconds, m_Seconds);
    }
    for (BulletActor* actor : m_Actors) {
        const float kept = actor->lastSteadyInertia * kKeptSteadyInertia;
        if (kept > kLeastSteadyInertia) actor->steadyInertia = std::max(actor->steadyInertia, kept);
    }
}

/// Turns joints back at their limits, after a solution that only stops them there. Limits that bounce at once would add
/// energy, and throw arms about: they give back no more than stopping has taken.
void Solver::BounceOffLimits(int sweeps) {
    bool bounces = false;
    for (size_t i = 0; i < m_Rows.size(); ++i) {
        JointRow& joint = m_Island.joints[i];
        if (!joint.bounces || joint.row.impulse == 0) continue;
        joint.row.targetSpeed = m_Rows[i].targetSpeed + m_Rows[i].bounceSpeed;
        bounces = true;
    }
    if (!bounces) return;

    SolverBody* bodies = m_Island.bodies.data();
    m_EarlierBodies = m_Island.bodies;
    ForEachRow(m_Island, [&](const SolverRow& row) { row.Push(-row.impulse, m_EarlierBodies.data()); });
    m_EarlierImpulses.clear();
    ForEachRow(m_Island, [&](const SolverRow&) { m_EarlierImpulses.push_back(0); });
    const float takenEnergy = -GetLatestWork();

    m_EarlierBodies = m_Island.bodies;
    m_EarlierImpulses.clear();
    ForEachRow(m_Island, [&](const SolverRow& row) { m_EarlierImpulses.push_back(row.impulse); });
    Iterate(sweeps);
    const float givenEnergy = GetLatestWork();
    if (givenEnergy <= takenEnergy) return;

    const float part = std::max(takenEnergy / givenEnergy, 0.0f);
    const float* earlier = m_EarlierImpulses.data();
    ForEachRow(m_Island, [&](SolverRow& row) {
        row.SetImpulse(*earlier + (row.impulse - *earlier) * part, bodies);
        ++earlier;
    });
    for (JointRow& joint : m_Island.joints)
        if (joint.bounces && joint.row.impulse != 0) joint.row.targetSpeed = joint.row.GetSpeed(bodies);
}

/// Returns the energy that the rows have given to the bodies since the earlier impulses and speeds, in joules.
float Solver::GetLatestWork() const {
    float work = 0;
    const float* earlier = m_EarlierImpulses.data();
    ForEachRow(m_Island, [&](const SolverRow& row) {
        const float speeds = row.GetSpeed(m_EarlierBodies.data()) + row.GetSpeed(m_Island.bodies.data());
        work += (row.impulse - *earlier++) * speeds / 2;
    });
    return work;
}

/// Gives hard impacts their speed of separation. That is only for the speeds that bodies keep: in the first solution,
/// it would turn them back before they reach the surface.
void Solver::Bounce(int sweeps) {
    bool bounces = false;
    for (ContactRows& contact : m_Island.contacts) {
        if (contact.bounceSpeed == 0 || contact.normal.impulse == 0) continue;
        contact.SetTargetSeparationSpeed(contact.bounceSpeed);
        bounces = true;
    }
    if (bounces) Iterate(sweeps);
}

void Solver::KeepImpulses() {
    for (size_t i = 0; i < m_Rows.size(); ++i) *m_Rows[i].impulse = m_Island.joints[i].row.impulse;
    for (const ContactRows& contact : m_Island.contacts) {
        contact.point->m_appliedImpulse = contact.normal.impulse;
        btVector3 friction = ZeroVector();
        for (const SolverRow& row : contact.sideways) friction += FromLanes(row.linear) * row.impulse;
        KeepFrictionImpulse(*contact.point, friction);
    }
}

void Solver::Finish() {
    for (size_t i = 0; i < m_Actors.size(); ++i)
        m_Actors[i]->SetVelocities(FromLanes(m_Island.bodies[i].velocity), FromLanes(m_Island.bodies[i].spin));
    for (ShapePair* pair : m_Pairs)
        for (int i = 0; i < pair->GetPointCount(); ++i)
            if (pair->manifold->getContactPoint(i).m_appliedImpulse > 0)
                pair->isTouching = true; // a fast body may bounce from outside the skin width
    for (const ShapePair* ground : m_WheelGrounds) SpinWheel(*ground);
    for (const JointSpan& span : m_Joints)
        span.joint->MeasureLoad(std::span(m_Rows).subspan(span.firstRow, span.rowCount), m_Seconds);
    for (btRigidBody* body : m_Bodies) body->setCompanionId(-1);

    m_Actors.clear();
    m_Pairs.clear();
    m_Joints.clear();
    m_Island.bodies.clear();
    m_Island.joints.clear();
    m_Island.contacts.clear();
    m_Bodies.clear();
    m_Rows.clear();
    m_WheelGrounds.clear();
}

} // namespace PhysicsKit
