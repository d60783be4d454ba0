// Which settings of a joint are refused.
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Bullet/BulletMath.h"
#include "Platform/Physics/Joint.h"

namespace PhysicsKit {

static constexpr float kAngleRounding = 1e-6f;

static bool IsValidLimit(const JointLimit& limit) {
    return IsUsable(limit.value) && limit.restitution >= 0 && limit.restitution <= 1 && limit.spring >= 0 &&
           limit.damping >= 0;
}

static bool IsValidSpring(const Spring& spring) {
    return spring.spring >= 0 && spring.damper >= 0 && IsUsable(spring.target);
}

static bool IsValidKind(const RevoluteJointDesc& joint) {
    if (joint.useLimits &&
        !(IsValidLimit(joint.low) && IsValidLimit(joint.high) && joint.low.value <= joint.high.value))
        return false;
    if (joint.useSpring && !IsValidSpring(joint.spring)) return false;
    return !joint.useMotor || (IsUsable(joint.motorVelocity) && joint.motorMaxTorque >= 0);
}

static bool IsValidKind(const DistanceJointDesc& joint) {
    return joint.maxDistance >= 0 && joint.minDistance <= joint.maxDistance && IsUsable(joint.minDistance) &&
           IsValidSpring(joint.spring);
}

static bool IsValidSwing(JointMotion motion, JointMotion otherMotion, const JointLimit& limit) {
    float widest = otherMotion == JointMotion::Free ? SIMD_HALF_PI : SIMD_PI;
    return motion != JointMotion::Limited ||
           (IsValidLimit(limit) && limit.value >= 0 && limit.value <= widest + kAngleRounding);
}

static bool IsValidTwist(const D6JointDesc& joint) {
    const JointLimit& low = joint.twistLow;
    const JointLimit& high = joint.twistHigh;
    return joint.twistMotion != JointMotion::Limited ||
           (IsValidLimit(low) && IsValidLimit(high) && low.value >= -SIMD_PI - kAngleRounding &&
            high.value <= SIMD_PI + kAngleRounding && low.value <= high.value);
}

static bool IsValidKind(const D6JointDesc& joint) {
    for (JointMotion motion : joint.linearMotion) {
        if (motion < JointMotion::Locked || motion > JointMotion::Free) return false;
        if (motion == JointMotion::Limited && !(IsValidLimit(joint.linearLimit) && joint.linearLimit.value >= 0))
            return false;
    }
    for (JointMotion motion : {joint.twistMotion, joint.swing1Motion, joint.swing2Motion}) {
        if (motion < JointMotion::Locked || motion > JointMotion::Free) return false;
        if (motion == JointMotion::Locked && joint.useSlerpDrive) return false;
    }
    for (const JointDriveDesc& drive : {joint.linearDrive[0], joint.linearDrive[1], joint.linearDrive[2],
                                        joint.twistDrive, joint.swingDrive, joint.slerpDrive})
        if (drive.mode && !(drive.spring >= 0 && drive.damping >= 0 && drive.forceLimit >= 0)) return false;
    return IsValidTwist(joint) && IsValidSwing(joint.swing1Motion, joint.swing2Motion, joint.swing1Limit) &&
           IsValidSwing(joint.swing2Motion, joint.swing1Motion, joint.swing2Limit) &&
           IsUsable(joint.drivePose.position) && IsUsable(joint.driveLinearVelocity) &&
           IsUsable(joint.driveAngularVelocity);
}

bool JointDesc::IsValid() const {
    if (actors[0] == actors[1] || !(maxForce > 0) || !(maxTorque > 0)) return false;
    for (const Actor* actor : actors)
        if (actor && !actor->IsDynamic()) return false;
    for (const JointFrame& frame : frames) {
        btVector3 third = ToBullet(frame.axis).cross(ToBullet(frame.normal));
        if (!IsUsable(frame.anchor) || !IsUsable(third) || third.length() < kTinyLength) return false;
    }
    return std::visit([](const auto& own) { return IsValidKind(own); }, kind);
}

} // namespace PhysicsKit
