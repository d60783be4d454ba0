#include "Platform/Physics/Bullet/Solving/BulletJoint.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Solving/JointWriter.h"
#include "Platform/Physics/Refusal.h"
#include <algorithm>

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

bool BulletJoint::IsDriven() const {
    if (const auto* hinge = std::get_if<RevoluteJointDesc>(&m_Desc.kind)) return hinge->useSpring || hinge->useMotor;
    const auto* joint = std::get_if<D6JointDesc>(&m_Desc.kind);
    if (!joint) return false;
    return joint->useSlerpDrive ? joint->slerpDrive.mode != 0 : joint->twistDrive.mode || joint->swingDrive.mode;
}

void BulletJoint::WriteRows(RowWriter& writer, btRigidBody& world) {
    auto body = [&](int index) -> btRigidBody& { return GetActor(index) ? GetActor(index)->GetSolverBody() : world; };
    JointWriter jointWriter{writer, body(0), body(1), GetWorldFrame(0), GetWorldFrame(1), m_Impulses};
    if (IsAnchored()) writer.FollowTeleport(GetTeleport());
    if (auto* hinge = std::get_if<RevoluteJointDesc>(&m_Desc.kind))
        jointWriter.Write(*hinge, m_HingeAngle);
    else if (auto* spring = std::get_if<DistanceJointDesc>(&m_Desc.kind))
        jointWriter.Write(*spring);
    else
        jointWriter.Write(std::get<D6JointDesc>(m_Desc.kind));
}

static bool IsTorque(const Row& row) { return row.jacobian.linear.isZero(); }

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
