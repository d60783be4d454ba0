// How a kinematic body rides on another one, such as a sailor on a ship or the hand of a hero, and how a platform takes
// a simulated one along.
#include "Platform/Physics/Bullet/BulletActor.h"
#include <LinearMath/btTransformUtil.h>

namespace PhysicsKit {

/// In metres: how far a platform takes a body along in a step. Beyond that the two jump, as where a train's clip begins
/// anew, and nothing stops the body on its way. If it is too small, fast trains take crates through walls.
static constexpr float kLongestRide = 2;

void BulletActor::RideOn(Actor* carrier) {
    if (!IsKinematic()) carrier = nullptr;
    if (carrier != m_Carrier) {
        if (m_Carrier) std::erase(m_Carrier->m_Riders, this);
        m_Carrier = static_cast<BulletActor*>(carrier);
        if (m_Carrier) m_Carrier->m_Riders.push_back(this);
    }
    if (!IsKinematic()) return;
    m_Body->sharedVelocity = carrier ? m_Carrier->GetVelocityAt(ToBullet(m_Pose.position)) : ZeroVector();
    m_Body->sharedSpin = carrier ? ToBullet(carrier->GetAngularVelocity()) : ZeroVector();
    WakeUp();
}

void BulletActor::ReturnFromCarrier() {
    if (m_Body->ownPose) GoWithCarrier(Pose(*m_Body->ownPose));
}

/// Notes how it moves by itself, and adds what it shares with its carrier to that, once.
void BulletActor::ShareMotion(float seconds) {
    if (m_Carrier && GetTargetPose() != m_Pose) {
        const btTransform target = ToBullet(GetTargetPose());
        m_Body->ownVelocity = LimitLength((target.getOrigin() - m_Transform.getOrigin()) / seconds, kMaxSpeed);
        m_Body->ownSpin = ToRotationVector(target.getRotation() * m_Transform.getRotation().inverse()) / seconds;
    }
    const btVector3 sharedWay = std::exchange(m_Body->sharedVelocity, ZeroVector()) * seconds,
                    sharedTurn = std::exchange(m_Body->sharedSpin, ZeroVector()) * seconds;
    if (sharedWay.isZero() && sharedTurn.isZero()) return;
    btTransform next;
    m_Body->ownPose = GetTargetPose();
    btTransformUtil::integrateTransform(ToBullet(*m_Body->ownPose), sharedWay, sharedTurn, 1, next);
    m_Body->target = FromBullet(next);
}

/// Lends the body the velocity of the platform that takes it along, so that the two rest on each other in the step.
void BulletActor::JoinPlatform(float seconds) {
    if (!m_IsSimulated || seconds == 0) return;
    m_Body->sharedVelocity = m_Body->sharedSpin = ZeroVector();
    if (!m_Body->target) return;
    const btRigidBody& body = m_Body->solverBody;
    const btTransform end = ToBullet(*m_Body->target);
    const btQuaternion turn = ToBullet(m_Body->target->rotation) * ToBullet(m_Pose.rotation).inverse();
    if (m_Body->desc.frozenAxes) GoAlongFrozenAxes(*m_Body->target);
    const btVector3 way = end * m_Body->massTransform.getOrigin() - body.getCenterOfMassPosition();
    m_Body->sharedVelocity = LimitLength(way / seconds, kMaxSpeed);
    m_Body->sharedSpin = ToRotationVector(end.getRotation() * m_Transform.getRotation().inverse()) / seconds;
    SetVelocities(quatRotate(turn, body.getLinearVelocity()) + m_Body->sharedVelocity,
                  quatRotate(turn, body.getAngularVelocity()) + m_Body->sharedSpin);
    if (way.length2() < kLongestRide * kLongestRide) m_Body->target.reset(); // otherwise, it jumps after the step
}

/// The step won't take the body along or about these axes, so it goes there before.
void BulletActor::GoAlongFrozenAxes(const Pose& target) {
    const btVector3 way = ToBullet(target.position) - m_Transform.getOrigin();
    const btVector3 frozenWay = way - way * m_Body->solverBody.getLinearFactor();
    const bool canTurn = m_Body->solverBody.getAngularFactor() == UniformVector(1);
    GoWithCarrier({FromBullet(m_Transform.getOrigin() + frozenWay), canTurn ? m_Pose.rotation : target.rotation});
}

/// After the step, the body's velocity is the one on its platform again.
void BulletActor::KeepOwnVelocity() {
    const btRigidBody& body = m_Body->solverBody;
    const bool jumps = m_Body->target.has_value();
    if (jumps) {
        GoWithCarrier(*std::exchange(m_Body->target, std::nullopt));
        SetVelocities(ToBullet(m_Body->velocityBeforeStep), m_Body->sharedSpin);
    }
    SetVelocities(body.getLinearVelocity() - m_Body->sharedVelocity, body.getAngularVelocity() - m_Body->sharedSpin);
    if (jumps) m_Body->sharedVelocity = m_Body->sharedSpin = ZeroVector();
}

void BulletActor::LeavePlatform() {
    if (!m_IsSimulated) return;
    const btRigidBody& body = m_Body->solverBody;
    SetVelocities(body.getLinearVelocity() + std::exchange(m_Body->sharedVelocity, ZeroVector()),
                  body.getAngularVelocity() + std::exchange(m_Body->sharedSpin, ZeroVector()));
    m_Body->target.reset();
}

BulletActor& BulletActor::GetBearer() {
    if (!m_Carrier) return *this;
    BulletActor& bearer = m_Carrier->GetBearer();
    return bearer.IsSimulated() ? bearer : *this;
}

btVector3 BulletActor::GetOwnVelocityAt(const btVector3& point) {
    btVector3 velocity = ZeroVector();
    if (&GetBearer() == this) return velocity;
    for (const BulletActor* rider = this; rider->m_Carrier; rider = rider->m_Carrier)
        velocity += rider->m_Body->ownVelocity + rider->m_Body->ownSpin.cross(point - rider->m_Transform.getOrigin());
    return velocity;
}

btVector3 BulletActor::GetOwnSpin() const {
    btVector3 spin = ZeroVector();
    for (const BulletActor* rider = this; rider->m_Carrier; rider = rider->m_Carrier) spin += rider->m_Body->ownSpin;
    return spin;
}

bool BulletActor::MovesOnCarrier() const {
    return m_Carrier && !(m_Body->ownVelocity.isZero() && m_Body->ownSpin.isZero());
}

} // namespace PhysicsKit
