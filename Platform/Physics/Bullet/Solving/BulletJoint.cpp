#include "Platform/Physics/Bullet/Solving/BulletJoint.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Solving/JointWriter.h"
#include "Platform/Physics/Refusal.h"
#include <algorithm>
#include <array>

namespace PhysicsKit {

/// Rows of a breakable joint may pull this little more than its limit, so that MeasureLoad notices when it is reached.
static constexpr float kOverload = 1.001f;

static btTransform ToTransform(const JointFrame& frame) {
    btVector3 x = ToBullet(frame.axis).normalized();
    btVector3 z = x.cross(ToBullet(frame.normal)).normalized();
    return btTransform(btMatrix3x3(x, z.cross(x), z).transpose(), ToBullet(frame.anchor));
}

BulletJoint::BulletJoint(const JointDesc& desc) : m_Desc(desc) {
    for (int i = 0; i < 2; ++i) {
        m_Frames[i] = ToTransform(desc.frames[i]);
        if (BulletActor* actor = GetActor(i)) actor->joints.push_back(this);
    }
    Refilter();
    WakeActors();
}

BulletActor* BulletJoint::GetActor(int index) const { return static_cast<BulletActor*>(m_Desc.actors[index]); }

BulletActor* BulletJoint::GetBearer(int index) const {
    BulletActor* actor = GetActor(index);
    return actor ? &actor->GetBearer() : nullptr;
}

void BulletJoint::LoadFromDesc(const JointDesc& desc) {
    if (!IsSimulating()) return;
    bool isValid = desc.IsValid() && std::ranges::equal(desc.actors, m_Desc.actors);
    if (!Require(isValid, "A joint's new settings are out of range, and it stays as it was.")) return;
    bool changesCollision = desc.enableCollision != m_Desc.enableCollision;
    m_Desc = desc;
    for (int i = 0; i < 2; ++i) m_Frames[i] = ToTransform(desc.frames[i]);
    m_Impulses = {};
    if (changesCollision) Refilter();
    WakeActors();
}

void BulletJoint::Refilter() {
    if (GetActor(0) && GetActor(1)) GetActor(0)->RefilterShapes();
}

void BulletJoint::WakeActors() {
    for (int i = 0; i < 2; ++i)
        if (GetActor(i) && GetActor(i)->IsSimulated()) GetActor(i)->WakeUp();
}

void BulletJoint::Detach() {
    for (int i = 0; i < 2; ++i)
        if (BulletActor* actor = GetActor(i)) std::erase(actor->joints, this);
    Refilter();
    WakeActors();
    m_Desc.actors[0] = m_Desc.actors[1] = nullptr;
}

btTransform BulletJoint::GetWorldFrame(int index) const {
    return GetActor(index) ? GetActor(index)->GetTransform() * m_Frames[index] : m_Frames[index];
}

/// Returns the place at which the joint holds an actor, and the actor's rotation.
btTransform BulletJoint::GetHold(int index) const {
    const BulletActor* actor = GetActor(index);
    return btTransform(actor ? actor->GetTransform().getBasis() : btMatrix3x3::getIdentity(),
                       GetWorldFrame(index).getOrigin());
}

bool BulletJoint::IsMovedByScripts(int index) const { return !GetActor(index) || !GetActor(index)->IsSimulated(); }

/// Returns how far scripts have moved the second hold relative to the first one since the last step, if they have moved
/// what isn't simulated. A lamp that was moved along with its hook has no way to catch up.
Shift BulletJoint::GetTeleport() const {
    Shift teleport;
    bool isHookMoved = false;
    for (int i = 0; i < 2; ++i) {
        const btTransform now = GetHold(i);
        const btTransform last = m_LastHolds[i].value_or(now);
        if (now == last) continue;
        isHookMoved |= IsMovedByScripts(i);
        const float sign = i == 0 ? -1 : 1;
        teleport.move += (now.getOrigin() - last.getOrigin()) * sign;
        teleport.turn += ToRotationVector(now.getRotation() * last.getRotation().inverse()) * sign;
    }
    return isHookMoved ? teleport : Shift{};
}

/// Returns the way from the pivot of what scripts move to the place at which the joint held it after the last step.
btVector3 BulletJoint::GetHookArm() const {
    const int hook = 1 - GetHeldEnd();
    if (!GetActor(hook)) return ZeroVector();
    return m_LastHolds[hook].value_or(GetHold(hook)).getBasis() * m_Frames[hook].getOrigin();
}

bool BulletJoint::HasKinematicActor() const {
    const auto isKinematic = [](const Actor* actor) { return actor && actor->IsKinematic(); };
    return std::ranges::any_of(m_Desc.actors, isKinematic);
}

bool BulletJoint::TurnsBySpring() const {
    if (const auto* hinge = std::get_if<RevoluteJointDesc>(&m_Desc.kind)) return hinge->useSpring;
    const auto* joint = std::get_if<D6JointDesc>(&m_Desc.kind);
    const auto isSpring = [](const JointDriveDesc& drive) { return drive.mode & JointDriveDesc::kPosition; };
    return joint && (joint->useSlerpDrive ? isSpring(joint->slerpDrive)
                                          : isSpring(joint->twistDrive) || isSpring(joint->swingDrive));
}

bool BulletJoint::CanTurnAbout(const btVector3& unitAxis) const {
    constexpr float kMostLocked = 0.4f; // the part of the turn that may be about a locked axis
    if (std::holds_alternative<DistanceJointDesc>(m_Desc.kind)) return true;
    std::array motions{JointMotion::Free, JointMotion::Locked, JointMotion::Locked}; // of a hinge
    if (const auto* joint = std::get_if<D6JointDesc>(&m_Desc.kind))
        motions = {joint->twistMotion, joint->swing1Motion, joint->swing2Motion};
    const btVector3 turn = unitAxis * GetWorldFrame(0).getBasis(); // in the joint's space
    for (int axis = 0; axis < 3; ++axis)
        if (motions[size_t(axis)] == JointMotion::Locked && std::abs(turn[axis]) > kMostLocked) return false;
    return true;
}

bool BulletJoint::SharesLoad() const {
    const BulletActor* load = GetActor(GetHeldEnd());
    if (!load || !HasKinematicActor()) return false;
    const Actor* hand = m_Desc.actors[1 - GetHeldEnd()];
    const auto isOtherHand = [=](const BulletJoint* joint) {
        return joint->HasKinematicActor() && std::ranges::count(joint->m_Desc.actors, hand) == 0;
    };
    return std::ranges::any_of(load->joints, isOtherHand);
}

btVector3 BulletJoint::GetLastPullAt(const BulletActor& actor) const {
    const auto& [x, y, z] = m_Impulses.linear;
    const btVector3 impulse = GetWorldFrame(0).getBasis() * btVector3(x, y, z);
    return GetActor(1) == &actor ? impulse : -impulse;
}

Give BulletJoint::GetGive(const JointSpan& span) const {
    // If it is too small, the corners of a roof rack pull harder against each other in each step, until they break; if
    // too large, tables wobble.
    constexpr float kGiveInLoop = 3e-4f;
    // If it is too small, hands pull harder in each step as they sway, until the load can't turn.
    constexpr float kMostGive = 0.1f;
    // How fast they yield to what they bear together, in m/s. If it is too large, a stretcher sinks with its patient,
    // and a bridge hangs below its towers; if too small, hands that sway break their joints.
    constexpr float kSinkingSpeed = 0.01f;
    if (!SharesLoad()) {
        // If only the last one gave way, the first of two brackets would bear the whole shelf, and break.
        const bool sharesPull = span.closesLoop || (span.sharesPull && CanBreak());
        return {sharesPull ? kGiveInLoop : 0, span.closesLoop ? kGiveInLoop : 0};
    }
    const BulletActor& load = *GetActor(GetHeldEnd());
    int hands = 0;
    btVector3 pull = ZeroVector();
    for (const BulletJoint* joint : load.joints) {
        if (!joint->HasKinematicActor()) continue;
        ++hands;
        pull += joint->GetLastPullAt(load);
    }
    const float meanSpeed = pull.length() / load.GetMass() / float(hands); // that a hand gives to the load in a step
    const float give = std::min(kMostGive, kSinkingSpeed / std::max(meanSpeed, kTinyLength));
    return {give, give};
}

/// Whether another hinge holds the first body on the same axis, as on a door or an axle.
bool BulletJoint::HasTwin() const {
    constexpr float kSameAxis = 0.1f; // the sine of the angle at which the other one may lie
    const auto isTwin = [this](const BulletJoint* other) {
        if (!std::holds_alternative<RevoluteJointDesc>(other->m_Desc.kind) || other->GetActor(0) != GetActor(0))
            return false;
        const btVector3 way = other->m_Frames[0].getOrigin() - m_Frames[0].getOrigin();
        const btVector3 aside = way.cross(m_Frames[0].getBasis().getColumn(0));
        return way.length() > kTinyLength && aside.length() < kSameAxis * way.length();
    };
    return GetActor(0) && std::ranges::any_of(GetActor(0)->joints, isTwin);
}

/// Returns how far a joint lets its two holds move apart, in metres.
static float GetPlay(const JointDesc& desc) {
    if (std::holds_alternative<RevoluteJointDesc>(desc.kind)) return 0;
    const auto* joint = std::get_if<D6JointDesc>(&desc.kind);
    if (!joint || std::ranges::count(joint->linearMotion, JointMotion::Free) > 0) return kUnlimited;
    if (std::ranges::count(joint->linearMotion, JointMotion::Limited) == 0) return 0;
    return joint->linearLimit.spring > 0 ? kUnlimited : joint->linearLimit.value;
}

float BulletJoint::GetLastGap() const {
    if (!m_LastHolds[0] || !m_LastHolds[1]) return 0;
    return std::max(m_LastHolds[0]->getOrigin().distance(m_LastHolds[1]->getOrigin()) - GetPlay(m_Desc), 0.0f);
}

void BulletJoint::WriteRows(RowWriter& writer, btRigidBody& world) {
    auto body = [&](int index) -> btRigidBody& { return GetActor(index) ? GetActor(index)->GetSolverBody() : world; };
    JointWriter jointWriter{writer, body(0), body(1), GetWorldFrame(0), GetWorldFrame(1), m_Impulses, m_HeldGap};
    if (IsAnchored())
        writer.FollowTeleport(GetTeleport(), GetHookArm(), m_Teleports);
    else
        m_Teleports = {};
    if (auto* hinge = std::get_if<RevoluteJointDesc>(&m_Desc.kind))
        jointWriter.Write(*hinge, m_HingeAngle, HasTwin());
    else if (auto* spring = std::get_if<DistanceJointDesc>(&m_Desc.kind))
        jointWriter.Write(*spring);
    else
        jointWriter.Write(std::get<D6JointDesc>(m_Desc.kind));
}

static bool IsTorque(const Row& row) { return row.jacobian.linear.isZero(); }

bool BulletJoint::CanBreak() const { return std::min(m_Desc.maxForce, m_Desc.maxTorque) < kUnlimited; }

/// Whether a kinematic hand holds a single body. What may break off isn't held so: a game can rely on a hard pull at a
/// wall to make its hero let go. A hinge isn't a grip either: a ship's door that shuts on a crate would be pushed off
/// it.
bool BulletJoint::IsGrip() const {
    if (std::holds_alternative<RevoluteJointDesc>(m_Desc.kind)) return false;
    return !CanBreak() && HasKinematicActor() && GetActor(GetHeldEnd())->joints.size() == 1;
}

/// Whether the joint keeps its bodies from turning against each other, as a hand holds a ladder.
bool BulletJoint::LocksTurns() const {
    const auto* joint = std::get_if<D6JointDesc>(&m_Desc.kind);
    if (!joint) return false;
    const JointMotion turns[] = {joint->twistMotion, joint->swing1Motion, joint->swing2Motion};
    return std::ranges::count(turns, JointMotion::Locked) == 3;
}

/// Returns the moment of inertia of a body that turns about an axis through `pivot`.
static float GetInertia(const btRigidBody& body, const btVector3& pivot, const btVector3& axis) {
    const btVector3 arm = (body.getCenterOfMassPosition() - pivot).cross(axis);
    return 1 / axis.dot(body.getInvInertiaTensorWorld() * axis) + arm.length2() / body.getInvMass();
}

/// Bounds how hard a hand presses what it holds against walls, so that they stop it or push it away. With all its
/// strength, a hand that turns a ladder in a corridor would drive the ends into both walls, where they would tremble.
/// At propped bodies, this holds for loose grips too: these have less weight than walls to push a crate out with.
void BulletJoint::YieldToWalls(std::span<Row> rows, std::span<const Wall> walls) const {
    // How fast one step's pull or turn may drive a free body at a wall, in m/s. If both are too large, ladders sink in.
    // If the turn is less than four times the pull, a plank gets stuck behind a wall beside which its hero turns.
    constexpr float kMostPull = 0.5f, kMostTurn = 2;
    if (walls.empty() || !IsGrip()) return;
    const bool isFirm = LocksTurns();
    const int held = GetHeldEnd();
    const btRigidBody& body = GetActor(held)->GetSolverBody();
    const btVector3 hand = GetWorldFrame(held).getOrigin();
    for (Row& row : rows) {
        const btVector3 &direction = row.jacobian.linear, &axis = row.jacobian.angularB;
        const float most = IsTorque(row) ? kMostTurn * GetInertia(body, hand, axis) : kMostPull / body.getInvMass();
        for (const Wall& wall : walls) {
            if (!isFirm && !wall.isPropped) continue;
            // Towards the wall, in metres for a turn by 1 rad or a move by 1 m.
            const float way =
                IsTorque(row) ? axis.dot((wall.point - hand).cross(wall.normal)) : direction.dot(wall.normal);
            if (way > 0) row.maxImpulse = std::min(row.maxImpulse, most / way);
            if (way < 0) row.minImpulse = std::max(row.minImpulse, most / way);
        }
    }
}

void BulletJoint::LimitRowsToBreakingLoad(std::span<Row> rows, float seconds) const {
    for (Row& row : rows) {
        float limit = (IsTorque(row) ? m_Desc.maxTorque : m_Desc.maxForce) * seconds * kOverload;
        row.minImpulse = std::max(row.minImpulse, -limit);
        row.maxImpulse = std::min(row.maxImpulse, limit);
    }
}

/// Keeps taut joints from shaking light bodies. A pull at a lever acts as a torsion spring; if that swings a body
/// faster than the steps can follow, the body gains energy. Like implicit integration, this adds the spring's stiffness
/// times the square of the step to the body's inertia in the next step.
void BulletJoint::SteadyActors(const btVector3& force, float seconds) {
    m_Impulses.pull = force.length() * seconds;
    for (int i = 0; i < 2; ++i) {
        BulletActor* actor = GetActor(i);
        if (!actor || !actor->IsSimulated()) continue;
        btVector3 lever = GetWorldFrame(i).getOrigin() - actor->GetSolverBody().getCenterOfMassPosition();
        float stiffness = lever.dot(i == 0 ? -force : force); // in Nm/rad
        actor->steadyInertia += std::max(0.0f, stiffness * seconds * seconds);
    }
}

void BulletJoint::MeasureLoad(std::span<const Row> rows, float seconds) {
    btVector3 force = ZeroVector();
    btVector3 torque = ZeroVector();
    for (const Row& row : rows) {
        if (IsTorque(row))
            torque += row.jacobian.angularB * (*row.impulse / seconds);
        else
            force += row.jacobian.linear * (*row.impulse / seconds);
    }

    if (m_Desc.maxForce < kUnlimited && force.length() > m_Desc.maxForce)
        m_BreakingLoad = force.length();
    else if (m_Desc.maxTorque < kUnlimited && torque.length() > m_Desc.maxTorque)
        m_BreakingLoad = torque.length();
}

/// Removes the turns about locked axes from a rotation.
static btQuaternion AllowedRotation(const D6JointDesc& joint, const btQuaternion& rotation) {
    btQuaternion twist = GetTwist(rotation);
    btQuaternion swing = rotation * twist.inverse();
    if (joint.twistMotion == JointMotion::Locked) twist = btQuaternion::getIdentity();
    if (joint.swing1Motion == JointMotion::Locked) swing.setY(0);
    if (joint.swing2Motion == JointMotion::Locked) swing.setZ(0);
    return swing.length() > kTinyLength ? swing.normalized() * twist : twist;
}

void BulletJoint::Project() {
    auto* joint = std::get_if<D6JointDesc>(&m_Desc.kind);
    if (!joint || joint->projection == JointProjection::None || m_BreakingLoad > 0) return;
    auto canMove = [&](int i) { return GetActor(i) && GetActor(i)->IsSimulated() && !GetActor(i)->IsSleeping(); };
    if (!canMove(0) && !canMove(1)) return;

    btTransform relative = GetWorldFrame(0).inverseTimes(GetWorldFrame(1));
    btVector3 position = relative.getOrigin();
    for (int axis = 0; axis < 3; ++axis)
        if (joint->linearMotion[axis] == JointMotion::Locked) position[axis] = 0;
    btQuaternion rotation = AllowedRotation(*joint, relative.getRotation());
    float angle = ToRotationVector(relative.getRotation() * rotation.inverse()).length();
    bool fixesPosition = position.distance(relative.getOrigin()) > joint->projectionDistance;
    bool fixesRotation = joint->projection == JointProjection::PositionAndRotation && angle > joint->projectionAngle;
    if (!fixesPosition && !fixesRotation) return;
    if (fixesPosition) relative.setOrigin(position);
    if (fixesRotation) relative.setRotation(rotation);

    int moved = canMove(0) ? 0 : 1;
    btTransform frame = moved == 0 ? GetWorldFrame(1) * relative.inverse() : GetWorldFrame(0) * relative;
    GetActor(moved)->SetGlobalPose(FromBullet(frame * m_Frames[moved].inverse()));
}

void BulletJoint::RememberHolds() {
    for (int i = 0; i < 2; ++i) m_LastHolds[i] = GetHold(i);
}

} // namespace PhysicsKit
