#include "Platform/Physics/Bullet/Solving/Row.h"
#include <BulletDynamics/Dynamics/btRigidBody.h>

namespace PhysicsKit {

/// The part of a joint's error that one step removes. If it is too small, joints look soft; near 1, they overshoot.
static constexpr float kErrorReduction = 0.3f;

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

/// Returns the speed that a unit impulse gives to a Jacobian.
static float GetInverseMass(const Jacobian& jacobian) {
    const auto getPart = [&](const btRigidBody& body, const btVector3& angular) {
        return body.getInvMass() * jacobian.linear.length2() + angular.dot(body.getInvInertiaTensorWorld() * angular);
    };
    return getPart(*jacobian.a, jacobian.angularA) + getPart(*jacobian.b, jacobian.angularB);
}

/// Returns the part of a shift along a Jacobian, as an error in metres or radians.
static float GetErrorAlong(const Jacobian& jacobian, const Shift& shift) {
    return jacobian.linear.isZero() ? jacobian.angularB.dot(shift.turn) : jacobian.linear.dot(shift.move);
}

float RowWriter::GetTeleport(const Jacobian& jacobian) const { return GetErrorAlong(jacobian, m_Teleport); }

float RowWriter::GetImplicitPart(float stiffness, float inverseMass) const {
    constexpr float kMargin = 2; // if it is too small, a body explodes that dozens of springs hold
    const float need = kMargin * stiffness * inverseMass * m_Seconds * m_Seconds; // (radians per step)^2
    return need / (1 + need);
}

void RowWriter::Lock(const Jacobian& jacobian, float error, float& impulse) {
    Row row{.jacobian = jacobian, .impulse = &impulse};
    const float teleport = GetTeleport(jacobian);
    const float closedError = teleport + (error - teleport) * kErrorReduction;
    row.correctionSpeed = -closedError / m_Seconds;
    Add(row);
}

void RowWriter::Limit(const Jacobian& jacobian, float error, const JointLimit& limit, float& impulse,
                      float speedOffTangent) {
    if (limit.spring > 0) {
        if (error > 0)
            Spring(jacobian, error, 0, limit.spring, limit.damping, -kUnlimited, 0, impulse);
        else
            impulse = 0;
        return;
    }
    // Short of the limit the row is speculative: it allows the speed that reaches the limit at the end of this step.
    const float teleport = GetTeleport(jacobian);
    const float lastError = error - teleport;
    const float closedError = teleport + lastError * (lastError > 0 ? kErrorReduction : 1);
    const float allowed = -closedError / m_Seconds, speed = jacobian.GetSpeed();
    Row row{.jacobian = jacobian, .impulse = &impulse, .maxImpulse = 0, .isLimit = true};
    const bool mayBounce = limit.restitution > 0 && speed > 0;
    if (mayBounce && speed > allowed) {
        row.bounceSpeed = -speed * limit.restitution;
        row.correctionSpeed = std::min(allowed, row.bounceSpeed);
    } else {
        // A step that reaches the limit only by gravity keeps the speed, and the next one bounces.
        const float keptSpeed = mayBounce ? speed : speedOffTangent;
        row.targetSpeed = keptSpeed;
        row.correctionSpeed = allowed + speedOffTangent - keptSpeed;
    }
    Add(row);
}

void RowWriter::Spring(const Jacobian& jacobian, float error, float speed, float stiffness, float damping,
                       float minForce, float maxForce, float& impulse) {
    stiffness = std::min(stiffness, kMaxMagnitude);
    damping = std::min(damping, kMaxMagnitude);
    constexpr float kLeastImplicitPart = 0.01f; // with 0, a spring without a damper would have no finite target speed
    const float implicitPart = std::max(GetImplicitPart(stiffness, GetInverseMass(jacobian)), kLeastImplicitPart);
    const float resistance = damping + stiffness * m_Seconds * implicitPart;
    if (!(resistance * kMaxMagnitude > 1)) {
        impulse = 0;
        return;
    }
    Add({.jacobian = jacobian,
         .impulse = &impulse,
         .targetSpeed = (damping * speed - stiffness * error) / resistance,
         .softness = 1 / (resistance * m_Seconds),
         .minImpulse = minForce * m_Seconds,
         .maxImpulse = maxForce * m_Seconds});
}

void RowWriter::Motor(const Jacobian& jacobian, float speed, float minForce, float maxForce, float& impulse) {
    Add({.jacobian = jacobian,
         .impulse = &impulse,
         .targetSpeed = speed,
         .minImpulse = minForce * m_Seconds,
         .maxImpulse = maxForce * m_Seconds});
}

} // namespace PhysicsKit
