#include "Platform/Physics/Bullet/Solving/Row.h"
#include <BulletDynamics/Dynamics/btRigidBody.h>

namespace PhysicsKit {

static constexpr float kErrorReduction = 0.3f;      // the part of a joint's error that one step removes
static constexpr float kMinLimitBounceSpeed = 0.2f; // m/s or rad/s

Jacobian Jacobian::Along(btRigidBody& a, const btVector3& pointA, btRigidBody& b, const btVector3& pointB,
                         const btVector3& direction) {
    btVector3 leverA = pointA - a.getCenterOfMassPosition();
    btVector3 leverB = pointB - b.getCenterOfMassPosition();
    return {&a, &b, direction, leverA.cross(direction), leverB.cross(direction)};
}

Jacobian Jacobian::About(btRigidBody& a, btRigidBody& b, const btVector3& axis) {
    return {&a, &b, ZeroVector(), axis, axis};
}

float Jacobian::GetSpeed() const {
    return linear.dot(b->getLinearVelocity() - a->getLinearVelocity()) + angularB.dot(b->getAngularVelocity()) -
           angularA.dot(a->getAngularVelocity());
}

void RowWriter::Lock(const Jacobian& jacobian, float error, float& impulse) {
    Add({.jacobian = jacobian,
         .impulse = &impulse,
         .targetSpeed = -error * kErrorReduction / m_Seconds,
         .isLock = true});
}

void RowWriter::Limit(const Jacobian& jacobian, float error, const JointLimit& limit, float& impulse) {
    if (limit.spring > 0) {
        if (error > 0)
            Spring(jacobian, error, 0, limit.spring, limit.damping, -kUnlimited, 0, impulse);
        else
            impulse = 0;
        return;
    }
    // Short of the limit the row is speculative: it allows the speed that just gets there.
    float allowed = -error * (error > 0 ? kErrorReduction : 1) / m_Seconds;
    float speed = jacobian.GetSpeed();
    if (limit.restitution > 0 && speed > std::max(allowed, kMinLimitBounceSpeed))
        allowed = std::min(allowed, -speed * limit.restitution);
    Add({jacobian, &impulse, allowed, 0, -kUnlimited, 0});
}

void RowWriter::Spring(const Jacobian& jacobian, float error, float speed, float stiffness, float damping,
                       float minForce, float maxForce, float& impulse) {
    stiffness = std::min(stiffness, kMaxMagnitude);
    damping = std::min(damping, kMaxMagnitude);
    float resistance = damping + stiffness * m_Seconds;
    if (!(resistance * kMaxMagnitude > 1)) {
        impulse = 0;
        return;
    }
    float targetSpeed = (damping * speed - stiffness * error) / resistance;
    Add({jacobian, &impulse, targetSpeed, 1 / (resistance * m_Seconds), minForce * m_Seconds, maxForce * m_Seconds});
}

void RowWriter::Motor(const Jacobian& jacobian, float speed, float minForce, float maxForce, float& impulse) {
    Add({jacobian, &impulse, speed, 0, minForce * m_Seconds, maxForce * m_Seconds});
}

} // namespace PhysicsKit
