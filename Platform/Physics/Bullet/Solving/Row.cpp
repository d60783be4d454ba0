#include "Platform/Physics/Bullet/Solving/Row.h"
#include <BulletDynamics/Dynamics/btRigidBody.h>

namespace PhysicsKit {

/// The part of a joint's error that one step removes. If it is too small, joints look soft; near 1, they overshoot.
static constexpr float kErrorReduction = 0.3f;
/// The part of the speed off the tangent that bodies keep. If it is too large, chains gain energy; if too small,
/// pendulums lose it.
static constexpr float kKeptSpeedOffTangent = 0.5f;
/// A teleport that is longer by this than the last ones is a jump, in metres. If it is too large, jumps whirl about
/// what hangs there; if too small, ropes tear as a crane starts.
static constexpr float kLongestStart = 0.3f;
/// How soon bodies take up the speed of what is teleported. If it is too large, breakable ropes tear as a script lifts
/// their load once per frame; if too small, loads swing late.
static constexpr float kNewTeleportInMean = 0.1f;
static constexpr float kMinLimitBounceSpeed = 0.2f; // m/s or rad/s: slower impacts on a joint's limit don't bounce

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

void RowWriter::FollowTeleport(const Shift& teleport, const btVector3& arm, TeleportHistory& history) {
    constexpr float kKeptLongest = 0.9f; // if it is too small, each frame of a slow game counts as a jump
    const float length = teleport.move.length();
    m_Teleport = length > history.longest + kLongestStart ? Shift{} : teleport;
    history.longest = std::max(length, history.longest > kTinyLength ? history.longest * kKeptLongest : 0);
    const auto update = [](btVector3& mean, const btVector3& latest) {
        mean = mean.length() + latest.length() > kTinyLength ? mean.lerp(latest, kNewTeleportInMean) : ZeroVector();
    };
    // The mean is that of the pivot. Those of several joints would lag behind their turn, each in its own way, and so
    // pull at what hangs between them.
    update(history.mean.move, m_Teleport.move - m_Teleport.turn.cross(arm));
    update(history.mean.turn, m_Teleport.turn);
    m_MeanTeleport = {history.mean.move + history.mean.turn.cross(arm), history.mean.turn};
}

btVector3 RowWriter::StopAtWalls(const btVector3& lastGap, float& heldGap) {
    // In metres: how far behind a wall joints still pull. If it is too large, crates tremble there; if too small, they
    // stay behind at kerbs.
    constexpr float kPressedWay = 0.01f;
    // If it is too large, crates that are drawn round a post stay behind there; with 0, they turn and get between two.
    constexpr float kKeptFriction = 0.3f;
    // How fast a gap closes where a wall has just held it open, in m/s. If it is too large, a crate jumps through the
    // posts as soon as its rope pushes it off them; if too small, it lags behind the hand that has drawn it free.
    constexpr float kCatchUpSpeed = 20;
    constexpr int kRounds = 2; // for corners, where what leaves one wall may enter the other
    const btVector3 gap = lastGap + m_Teleport.move;
    btVector3 openGap = lastGap;
    for (int round = 0; round < kRounds; ++round)
        for (const Wall& wall : m_Walls) {
            const float wayToWall = wall.distance / kErrorReduction + kPressedWay; // which one step doesn't close
            const float wayBehind = -wall.normal.dot(openGap) - wayToWall;
            if (wayBehind <= 0) continue;
            for (int axis : {0, 1}) wall.friction[axis] *= kKeptFriction;
            openGap += wall.normal * wayBehind;
            // The body follows the hand along the wall, but not into it, nor away from it.
            for (btVector3* way : {&m_Teleport.move, &m_MeanTeleport.move}) *way -= wall.normal * wall.normal.dot(*way);
        }

    const float stillHeldGap = heldGap - kCatchUpSpeed * m_Seconds;
    heldGap = lastGap.distance(openGap);
    const float excess = stillHeldGap - heldGap;
    if (excess > 0) {
        heldGap = stillHeldGap;
        openGap *= std::max(1 - excess / std::max(openGap.length(), kTinyLength), 0.0f);
    }
    return gap - m_Teleport.move - openGap;
}

/// Returns the part of a shift along a Jacobian, as an error in metres or radians.
static float GetErrorAlong(const Jacobian& jacobian, const Shift& shift) {
    return jacobian.linear.isZero() ? jacobian.angularB.dot(shift.turn) : jacobian.linear.dot(shift.move);
}

float RowWriter::GetTeleport(const Jacobian& jacobian) const { return GetErrorAlong(jacobian, m_Teleport); }

float RowWriter::GetFollowingSpeed(const Jacobian& jacobian) const {
    return -GetErrorAlong(jacobian, m_MeanTeleport) / m_Seconds;
}

float RowWriter::GetImplicitPart(float stiffness, float inverseMass) const {
    constexpr float kMargin = 2; // if it is too small, a body explodes that dozens of springs hold
    const float need = kMargin * stiffness * inverseMass * m_Seconds * m_Seconds; // (radians per step)^2
    return need / (1 + need);
}

void RowWriter::Lock(const Jacobian& jacobian, float error, float& impulse, float speedOffTangent, float leastGive) {
    Row row{.jacobian = jacobian, .impulse = &impulse};
    if (leastGive > 0) row.softness = leastGive * GetInverseMass(jacobian);
    // Levers don't count: a swing would swing off the hands above it.
    const float give = jacobian.linear.isZero() ? m_Give.turn * GetInverseMass(jacobian)
                                                : m_Give.move * (jacobian.a->getInvMass() + jacobian.b->getInvMass());
    row.softness = std::max(row.softness, give);
    const float teleport = GetTeleport(jacobian);
    const float closedError = teleport + (error - teleport) * kErrorReduction;
    row.targetSpeed = speedOffTangent * kKeptSpeedOffTangent + GetFollowingSpeed(jacobian);
    row.correctionSpeed = speedOffTangent - closedError / m_Seconds - row.targetSpeed;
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
    // The mean of the teleports lags behind a script that slows down, so the latest one limits it. Otherwise, the load
    // would be flung at its rope.
    const float following = std::max(GetFollowingSpeed(jacobian), -teleport / m_Seconds);
    const float allowed = -closedError / m_Seconds - following;
    const float speed = jacobian.GetSpeed() - following;
    Row row{.jacobian = jacobian, .impulse = &impulse, .targetSpeed = following, .maxImpulse = 0, .isLimit = true};
    const bool mayBounce = limit.restitution > 0 && speed > kMinLimitBounceSpeed;
    if (mayBounce && speed > allowed) {
        row.bounceSpeed = -speed * limit.restitution;
        row.correctionSpeed = std::min(allowed, row.bounceSpeed);
    } else {
        // A step that reaches the limit only by gravity keeps the speed, and the next one bounces.
        const float keptSpeed = mayBounce ? speed : speedOffTangent;
        row.targetSpeed += keptSpeed;
        row.correctionSpeed = allowed + speedOffTangent - keptSpeed;
    }
    Add(row);
}

void RowWriter::Spring(const Jacobian& jacobian, float error, float speed, float stiffness, float damping,
                       float minForce, float maxForce, float& impulse) {
    stiffness = std::min(stiffness, kMaxMagnitude);
    damping = std::min(damping, kMaxMagnitude);
    const float following = GetFollowingSpeed(jacobian);
    constexpr float kLeastImplicitPart = 0.01f; // with 0, a spring without a damper would have no finite target speed
    const float implicitPart = std::max(GetImplicitPart(stiffness, GetInverseMass(jacobian)), kLeastImplicitPart);
    error += following * m_Seconds * (1 - implicitPart); // bodies that keep up need no pull for this step's teleport
    const float resistance = damping + stiffness * m_Seconds * implicitPart;
    if (!(resistance * kMaxMagnitude > 1)) {
        impulse = 0;
        return;
    }
    Add({.jacobian = jacobian,
         .impulse = &impulse,
         .targetSpeed = (damping * (speed + following) - stiffness * error) / resistance,
         .softness = 1 / (resistance * m_Seconds),
         .minImpulse = minForce * m_Seconds,
         .maxImpulse = maxForce * m_Seconds});
}

void RowWriter::Motor(const Jacobian& jacobian, float speed, float minForce, float maxForce, float& impulse) {
    Add({.jacobian = jacobian,
         .impulse = &impulse,
         .targetSpeed = speed + GetFollowingSpeed(jacobian),
         .minImpulse = minForce * m_Seconds,
         .maxImpulse = maxForce * m_Seconds});
}

} // namespace PhysicsKit
