// How a kinematic body rides on another one, such as a sailor on a ship or the hand of a hero.
#include "Platform/Physics/Bullet/BulletActor.h"
#include <LinearMath/btTransformUtil.h>

namespace PhysicsKit {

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
