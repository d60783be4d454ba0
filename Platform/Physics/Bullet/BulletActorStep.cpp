// What a body does in a step, and how it falls asleep.
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Refusal.h"
#include "Platform/Physics/Sdk.h"
#include <algorithm>

namespace PhysicsKit {

/// A joined body stays awake while its middle or its ends are above this speed, in m/s. If it is too large, pendulums
/// stop where they turn back, and slow lifts and seesaws at once; if too small, ragdolls never sleep.
static constexpr float kJoinedSleepVelocity = 0.04f;
/// The same for the spin of what a spring or a motor turns, in rad/s. If it is too large, doors, levers and steering
/// wheels stop beside their place, and slow drawbridges at once.
static constexpr float kDrivenSleepSpin = 0.01f;

void BulletActor::ReachAhead(float seconds) {
    if (std::exchange(m_Body->wasPushed, false)) MoveShapes(m_Body->solverBody.getLinearVelocity() * seconds);
}

void BulletActor::BeginStep(float seconds) {
    if (!m_IsSimulated && m_IsAwake && seconds > 0) {
        HeadForTarget(seconds);
        SetAwake(WantsToStayAwake());
    }
    m_Body->velocityBeforeStep = GetLinearVelocity();
}

void BulletActor::HeadForTarget(float seconds) {
    btRigidBody& body = m_Body->solverBody;
    btVector3 way = ZeroVector();
    turn = ZeroVector();
    if (m_Body->target && *m_Body->target != m_Pose) {
        const Pose& target = *m_Body->target;
        way = ToBullet(target) * m_Body->massTransform.getOrigin() - body.getCenterOfMassPosition();
        turn = ToRotationVector(ToBullet(target.rotation) * ToBullet(m_Pose.rotation).inverse());
    }
    SetVelocities(LimitLength(way / seconds, kMaxSpeed), turn / seconds);
    shift = body.getLinearVelocity() * seconds;
}

void BulletActor::ApplyForces(float seconds, const btVector3& gravity, const Settings& settings) {
    const BodyDesc& desc = m_Body->desc;
    btRigidBody& body = m_Body->solverBody;
    float linearKept = std::max(0.0f, 1 - desc.linearDamping * seconds);
    float angularKept = std::max(0.0f, 1 - desc.angularDamping * seconds);
    btVector3 acceleration = m_Body->acceleration + (desc.useGravity ? gravity : ZeroVector());
    btVector3 linear = (body.getLinearVelocity() + acceleration * seconds) * linearKept;
    btVector3 angular = (body.getAngularVelocity() + m_Body->angularAcceleration * seconds) * angularKept;
    freeVelocity = LimitLength(linear * body.getLinearFactor(), kMaxSpeed);
    freeSpin = LimitLength(angular * body.getAngularFactor(), settings.maxAngularVelocity);
    m_Body->acceleration.setZero();
    m_Body->angularAcceleration.setZero();
}

void BulletActor::SetVelocities(const btVector3& velocity, const btVector3& spin) {
    m_Body->solverBody.setLinearVelocity(velocity);
    m_Body->solverBody.setAngularVelocity(spin);
}

btVector3 BulletActor::GetShiftAt(const btVector3& point) const {
    if (!IsDynamic()) return ZeroVector();
    btTransform step;
    btTransformUtil::integrateTransform(btTransform::getIdentity(), shift, turn, 1, step);
    const btVector3 arm = point - GetSolverBody().getCenterOfMassPosition();
    return step * arm - arm;
}

void BulletActor::MoveShapes(const btVector3& expectedMotion) {
    for (Shape* shape : m_Shapes) ToBullet(shape).FollowActor(expectedMotion);
}

void BulletActor::Integrate(float seconds, const Settings& settings) {
    m_Body->desc.wakeCounter -= seconds;
    const btVector3 motion = m_Body->solverBody.getLinearVelocity() * seconds;
    if (!m_IsSimulated) {
        if (m_Body->target && *m_Body->target != m_Pose) {
            PlaceAt(*m_Body->target);
            MoveShapes(motion);
        }
        m_Body->target.reset();
    } else if (Advance()) {
        MoveShapes(motion);
        UpdateWakeCounter(settings);
    } else {
        ReportRefusal("A body has left the range of numbers and was stopped. Check its mass and the forces on it.");
        PlaceAt(m_Pose);
        for (Shape* shape : m_Shapes) scene.pairs.DropContacts(ToBullet(shape));
        SetAwake(false);
        steadyInertia = 0; // it may be infinite, and would stop the body again in each step
    }
}

/// Moves the centre of mass by shift and turn. Returns false, and moves nothing, if that leaves the range of numbers.
bool BulletActor::Advance() {
    btRigidBody& body = m_Body->solverBody;
    btTransform next;
    btTransformUtil::integrateTransform(body.getWorldTransform(), shift, turn, motionFraction, next);
    motionFraction = 1;
    const bool turns = !body.getAngularFactor().isZero(); // otherwise the rotation stays the same, bit for bit
    const btMatrix3x3 basis =
        turns ? next.getBasis().timesTranspose(m_Body->massTransform.getBasis()) : m_Transform.getBasis();
    const btTransform transform(basis, next.getOrigin() - basis * m_Body->massTransform.getOrigin());
    const Pose pose{FromBullet(transform.getOrigin()), turns ? FromBullet(transform.getRotation()) : m_Pose.rotation};
    if (!IsUsable(pose) || !IsUsable(body.getAngularVelocity())) return false;
    m_Pose = pose;
    m_Transform = transform;
    body.setWorldTransform(next);
    body.updateInertiaTensor();
    return true;
}

// ---- Sleep

void BulletActor::WakeUp() {
    if (!m_Body) return;
    m_Body->desc.wakeCounter = kWakeInterval;
    m_IsAwake = true;
}

void BulletActor::SetAwake(bool isAwake) {
    if (isAwake == m_IsAwake) return;
    if (isAwake) return WakeUp();
    m_IsAwake = false;
    m_Body->desc.wakeCounter = 0;
    m_Body->solverBody.setLinearVelocity(ZeroVector());
    m_Body->solverBody.setAngularVelocity(ZeroVector());
    shift = turn = ZeroVector();
    m_Body->acceleration = m_Body->angularAcceleration = ZeroVector();
}

/// Returns how far the ends of a body are from its middle, in metres, as if it were a thin rod.
static float GetReach(const BodyDesc& body) {
    const Vec3& inertia = body.inertia;
    return std::sqrt(3 * std::max({inertia.x, inertia.y, inertia.z}) / body.mass);
}

/// Starts the wake counter again, unless the body is at rest.
void BulletActor::UpdateWakeCounter(const Settings& settings) {
    float sleepVelocity = settings.sleepVelocity, sleepSpin = settings.sleepAngularVelocity;
    if (!joints.empty()) {
        sleepVelocity = std::min(sleepVelocity, kJoinedSleepVelocity);
        sleepSpin = std::min(sleepSpin, kJoinedSleepVelocity / GetReach(m_Body->desc));
    }
    if (std::ranges::any_of(joints, &BulletJoint::IsDriven)) sleepSpin = std::min(sleepSpin, kDrivenSleepSpin);
    const btRigidBody& body = m_Body->solverBody;
    const bool isAtRest = body.getLinearVelocity().length2() < sleepVelocity * sleepVelocity &&
                          body.getAngularVelocity().length2() < sleepSpin * sleepSpin;
    if (!isAtRest) m_Body->desc.wakeCounter = kWakeInterval;
}

} // namespace PhysicsKit
