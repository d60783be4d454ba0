#include "Platform/Physics/Bullet/Solving/JointWriter.h"
#include "Platform/Physics/Bullet/Solving/SwingCone.h"
#include <BulletDynamics/Dynamics/btRigidBody.h>
#include <algorithm>
#include <utility>

namespace PhysicsKit {

static constexpr int kX = 0, kY = 1, kZ = 2;
static constexpr float kNarrowestCone = 0.01f; // rad: hard limits that leave less room are a lock

btQuaternion GetTwist(const btQuaternion& rotation) {
    btQuaternion twist(rotation.x(), 0, 0, rotation.w());
    return twist.length() > kTinyLength ? twist.normalized() : btQuaternion::getIdentity();
}

static float GetTwistAngle(const btQuaternion& rotation) { return ToRotationVector(GetTwist(rotation)).x(); }

btQuaternion JointWriter::RelativeRotation() const {
    btQuaternion rotation;
    frameA.getBasis().transposeTimes(frameB.getBasis()).getRotation(rotation);
    return rotation;
}

/// Both bodies are held at B's anchor, since the direction turns with frame A.
Jacobian JointWriter::Along(const btVector3& direction) const {
    return Jacobian::Along(a, frameB.getOrigin(), b, frameB.getOrigin(), direction);
}

void JointWriter::Range(const Jacobian& jacobian, float value, const JointLimit& low, const JointLimit& high,
                        float impulse[2]) {
    writer.Limit(-jacobian, low.value - value, low, impulse[0]);
    writer.Limit(jacobian, value - high.value, high, impulse[1]);
}

void JointWriter::LockAnchors() {
    for (int axis : {kX, kY, kZ}) writer.Lock(Along(AxisA(axis)), Offset().dot(AxisA(axis)), impulses.linear[axis]);
}

void JointWriter::WriteLinear(const D6JointDesc& joint) {
    bool hasNoRoom = joint.linearLimit.value == 0 && joint.linearLimit.spring == 0;
    btVector3 limited = ZeroVector();
    for (int axis : {kX, kY, kZ}) {
        JointMotion motion = joint.linearMotion[axis];
        float offset = Offset().dot(AxisA(axis));
        if (motion == JointMotion::Locked || (motion == JointMotion::Limited && hasNoRoom))
            writer.Lock(Along(AxisA(axis)), offset, impulses.linear[axis]);
        else if (motion == JointMotion::Limited)
            limited += AxisA(axis) * offset;
    }
    if (!hasNoRoom && std::ranges::count(joint.linearMotion, JointMotion::Limited) > 0)
        WriteLinearLimit(joint, limited);
}

/// Holds an offset's length within the limit. The offset doesn't turn with body A, which is held where it begins.
void JointWriter::WriteLinearLimit(const D6JointDesc& joint, btVector3 offset) {
    const btVector3 start = frameB.getOrigin() - offset;
    const auto along = [&](const btVector3& direction) {
        return Jacobian::Along(a, start, b, frameB.getOrigin(), direction);
    };
    const auto getLastOffset = [&] { // at the end of the last step
        btVector3 lastOffset = offset;
        for (int axis : {kX, kY, kZ})
            if (joint.linearMotion[axis] == JointMotion::Limited)
                lastOffset -= AxisA(axis) * writer.GetTeleport(along(AxisA(axis)));
        return lastOffset;
    };
    btVector3 lastOffset = getLastOffset();
    btVector3 nextOffset = offset; // at the end of this step, if nothing holds it
    for (int axis : {kX, kY, kZ})
        if (joint.linearMotion[axis] == JointMotion::Limited)
            nextOffset += AxisA(axis) * along(AxisA(axis)).GetSpeed() * writer.GetSeconds();

    // What moves farther than to its centre may leave on any side: a fast slide passes the stop beyond it in one step.
    const btVector3 way = nextOffset - lastOffset;
    btVector3 outwards = way.length() < lastOffset.length() ? lastOffset : nextOffset;
    if (outwards.length() <= kTinyLength) return;
    outwards.normalize();

    const float length = std::max(lastOffset.length(), joint.linearLimit.value);
    const float wayAside = (way - outwards * outwards.dot(way)).length();
    const float sagitta = wayAside * wayAside / length / 2; // by which the arc has left its tangent after that way
    const float speedOffTangent = -sagitta / writer.GetSeconds();
    const bool isTaut = impulses.linearLimit != 0;
    writer.Limit(along(outwards), offset.dot(outwards) - joint.linearLimit.value, joint.linearLimit,
                 impulses.linearLimit, speedOffTangent);
    SteadySideways(joint, outwards, isTaut ? impulses.pull / writer.GetSeconds() / length : 0);
}

/// Keeps a rope of limited joints from whipping about until its load sinks. A taut joint swings like a short pendulum,
/// whose stiffness is its pull over its length, often faster than the steps can follow.
void JointWriter::SteadySideways(const D6JointDesc& joint, const btVector3& outwards, float stiffness) {
    const float implicitPart = writer.GetImplicitPart(stiffness, a.getInvMass() + b.getInvMass());
    const float damping = stiffness * writer.GetSeconds() * implicitPart;
    for (int axis : {kX, kY, kZ}) {
        if (joint.linearMotion[axis] != JointMotion::Limited) continue;
        const btVector3 sideways = AxisA(axis) - outwards * outwards.dot(AxisA(axis));
        // Each body is held at its own anchor: at B's, a light link A would only be spun.
        const Jacobian jacobian = Jacobian::Along(a, frameA.getOrigin(), b, frameB.getOrigin(), sideways);
        writer.Spring(jacobian, 0, 0, 0, damping, -kUnlimited, kUnlimited, impulses.linear[axis]);
    }
}

void JointWriter::WriteTwist(const D6JointDesc& joint) {
    if (joint.twistMotion == JointMotion::Free) return;
    // The exact gradient of the twist angle. It grows without bounds as the swing nears half a turn, where twist is not
    // defined; a unit axis would make the correction throw the body about.
    constexpr float kMinDivisor = 1e-5f;
    btVector3 axisB = frameB.getBasis().getColumn(kX);
    Jacobian jacobian = About((AxisA(kX) + axisB) / std::max(1 + AxisA(kX).dot(axisB), kMinDivisor));
    float angle = GetTwistAngle(RelativeRotation());
    if (joint.twistMotion == JointMotion::Locked)
        writer.Lock(jacobian, angle, impulses.twist[0]);
    else
        Range(jacobian, angle, joint.twistLow, joint.twistHigh, impulses.twist);
}

/// Writes one swing, about y or z. Two limited swings form a cone instead: see WriteCone.
void JointWriter::WriteSwing(int axis, JointMotion motion, JointMotion otherMotion, const JointLimit& limit) {
    if (motion == JointMotion::Free) return;
    btVector3 axisB = frameB.getBasis().getColumn(kX);
    btVector3 towards = AxisA(axis).cross(AxisA(kX)); // where this swing takes the x axis
    float* impulse = axis == kY ? impulses.swing1 : impulses.swing2;

    // If the other swing is locked, the x axis stays in a plane and the angle covers a full turn. Otherwise it is the
    // latitude of the x axis, from -90 to 90 degrees.
    bool isInPlane = motion == JointMotion::Limited && otherMotion == JointMotion::Locked;
    btVector3 pivot = isInPlane ? AxisA(axis) : axisB.cross(towards);
    if (pivot.length() < kTinyLength) pivot = AxisA(axis);
    float angle = isInPlane ? std::atan2(axisB.dot(towards), axisB.dot(AxisA(kX))) : btAsin(axisB.dot(towards));

    Jacobian jacobian = About(pivot.normalized());
    if (motion == JointMotion::Locked) return writer.Lock(jacobian, angle, impulse[0]);
    JointLimit low = limit;
    low.value = -limit.value;
    Range(jacobian, angle, low, limit, impulse);
}

void JointWriter::WriteCone(const D6JointDesc& joint) {
    btQuaternion rotation = RelativeRotation();
    btVector3 swing = ToRotationVector(rotation * GetTwist(rotation).inverse());
    btVector3 radii(1, std::max(joint.swing1Limit.value, kNarrowestCone),
                    std::max(joint.swing2Limit.value, kNarrowestCone));
    const auto along = [&](const btVector3& direction) {
        return About(frameA.getBasis() * GetSwingGradient(swing, direction));
    };

    // One row lets a load push a limb far out of a narrow cone, as long as it also jumps sideways. Hard limits
    // therefore hold the box around the cone, too.
    for (int axis : {kY, kZ}) {
        JointLimit high = axis == kY ? joint.swing1Limit : joint.swing2Limit;
        if (high.spring > 0) continue;
        JointLimit low = high;
        high.value = radii[axis];
        low.value = -radii[axis];
        const btVector3 direction(0, axis == kY, axis == kZ);
        Range(along(direction), swing[axis], low, high, axis == kY ? impulses.swing1 : impulses.swing2);
    }

    float reach = (swing / radii).length(); // 1 on the ellipse
    if (reach < kTinyLength) {
        impulses.cone = 0;
        return;
    }
    // Outside, anything but the distance and its gradient would let soft limits add energy.
    btVector3 nearest = reach > 1 ? GetNearestOnEllipse(swing, radii) : swing / reach;
    btVector3 outwards = (nearest / (radii * radii)).normalized();
    float error = (swing - nearest).dot(outwards);
    const JointLimit& nearer = std::abs(outwards.y()) > std::abs(outwards.z()) ? joint.swing1Limit : joint.swing2Limit;
    writer.Limit(along(outwards), error, nearer, impulses.cone);
}

void JointWriter::Drive(const Jacobian& jacobian, float error, float speed, const JointDriveDesc& drive,
                        float& impulse) {
    if (!(drive.mode & JointDriveDesc::kVelocity)) speed = 0;
    if (drive.mode & JointDriveDesc::kPosition)
        writer.Spring(jacobian, error, speed, drive.spring, drive.damping, -drive.forceLimit, drive.forceLimit,
                      impulse);
    else if (drive.mode & JointDriveDesc::kVelocity)
        writer.Motor(jacobian, speed, -drive.forceLimit, drive.forceLimit, impulse);
}

void JointWriter::WriteDrives(const D6JointDesc& joint) {
    btVector3 shift = Offset() * frameA.getBasis() - ToBullet(joint.drivePose.position);
    btQuaternion target = IsUsable(joint.drivePose.rotation) ? ToBullet(joint.drivePose.rotation).normalized()
                                                             : btQuaternion::getIdentity();
    btVector3 turn = ToRotationVector(RelativeRotation() * target.inverse());
    const JointMotion angularMotion[] = {joint.twistMotion, joint.swing1Motion, joint.swing2Motion};
    for (int axis : {kX, kY, kZ}) {
        if (joint.linearMotion[axis] != JointMotion::Locked)
            Drive(Along(AxisA(axis)), shift[axis], ToBullet(joint.driveLinearVelocity)[axis], joint.linearDrive[axis],
                  impulses.linearDrive[axis]);
        const JointDriveDesc& ownDrive = axis == kX ? joint.twistDrive : joint.swingDrive;
        if (angularMotion[axis] != JointMotion::Locked)
            Drive(About(AxisA(axis)), turn[axis], ToBullet(joint.driveAngularVelocity)[axis],
                  joint.useSlerpDrive ? joint.slerpDrive : ownDrive, impulses.angularDrive[axis]);
    }
}

/// Treats hard limits that leave no room as a lock. The angles are those of the middle and of one limit.
static JointMotion EffectiveMotion(JointMotion motion, float middle, const JointLimit& limit) {
    bool hasNoRoom = motion == JointMotion::Limited && limit.value - middle < kNarrowestCone && limit.spring == 0;
    return hasNoRoom ? JointMotion::Locked : motion;
}

/// Hard limits rub where they carry a load, as contacts do. Without that, a limb that its limits hold up in the air
/// would swing along them for minutes. An axis without room is locked, and doesn't rub: doors would stick by their
/// weight.
void JointWriter::WriteFriction(const D6JointDesc& joint, JointMotion swing1, JointMotion swing2) {
    constexpr float kFriction = 0.1f; // of the load's torque; if it is too large, limbs look stiff
    float load = 0;
    const auto addLoad = [&](JointMotion motion, float spring, float impulse) {
        if (motion == JointMotion::Limited && spring == 0) load += std::abs(impulse);
    };
    const float middle = (joint.twistLow.value + joint.twistHigh.value) / 2;
    const JointMotion twist = EffectiveMotion(joint.twistMotion, middle, joint.twistHigh);
    addLoad(twist, joint.twistLow.spring, impulses.twist[0]);
    addLoad(twist, joint.twistHigh.spring, impulses.twist[1]);
    for (float impulse : impulses.swing1) addLoad(swing1, joint.swing1Limit.spring, impulse);
    for (float impulse : impulses.swing2) addLoad(swing2, joint.swing2Limit.spring, impulse);
    addLoad(swing1, joint.swing1Limit.spring + joint.swing2Limit.spring, impulses.cone);

    // An impact lasts one step, and doesn't rub: limbs would bounce back more slowly than their limits say.
    const float steadyLoad = std::min(load, std::exchange(impulses.limitLoad, load));
    const float torque = kFriction * steadyLoad / writer.GetSeconds();
    const JointMotion motions[] = {twist, swing1, swing2};
    for (int axis : {kX, kY, kZ})
        if (torque > 0 && motions[axis] != JointMotion::Locked)
            writer.Motor(About(AxisA(axis)), 0, -torque, torque, impulses.friction[axis]);
        else
            impulses.friction[axis] = 0;
}

// Gauss-Seidel satisfies later rows better, so drives come before limits.
void JointWriter::Write(const D6JointDesc& joint) {
    JointMotion swing1 = EffectiveMotion(joint.swing1Motion, 0, joint.swing1Limit);
    JointMotion swing2 = EffectiveMotion(joint.swing2Motion, 0, joint.swing2Limit);
    WriteDrives(joint);
    WriteFriction(joint, swing1, swing2);
    WriteTwist(joint);
    if (swing1 == JointMotion::Limited && swing2 == JointMotion::Limited)
        WriteCone(joint);
    else {
        WriteSwing(kY, swing1, swing2, joint.swing1Limit);
        WriteSwing(kZ, swing2, swing1, joint.swing2Limit);
    }
    WriteLinear(joint);
}

void JointWriter::Write(const RevoluteJointDesc& joint, float& angle) {
    angle += std::remainder(-GetTwistAngle(RelativeRotation()) - angle, SIMD_2_PI);
    if (!joint.useLimits && !joint.useSpring) angle = std::remainder(angle, SIMD_2_PI); // a motor may run for hours
    Jacobian turning = About(-AxisA(kX));

    if (joint.useSpring)
        writer.Spring(turning, angle - joint.spring.target, 0, joint.spring.spring, joint.spring.damper, -kUnlimited,
                      kUnlimited, impulses.angularDrive[0]);
    if (joint.useMotor) {
        float backwards = joint.motorSpinsFreely && joint.motorVelocity >= 0 ? 0 : -joint.motorMaxTorque;
        float forwards = joint.motorSpinsFreely && joint.motorVelocity <= 0 ? 0 : joint.motorMaxTorque;
        writer.Motor(turning, joint.motorVelocity, backwards, forwards, impulses.angularDrive[1]);
    }
    if (joint.useLimits) Range(turning, angle, joint.low, joint.high, impulses.twist);
    for (int axis : {kY, kZ}) WriteSwing(axis, JointMotion::Locked, JointMotion::Locked, {});
    LockAnchors();
}

void JointWriter::Write(const DistanceJointDesc& joint) {
    float distance = Offset().length();
    float error = distance - btClamped(distance, joint.minDistance, joint.maxDistance);
    if (error == 0 || distance < kTinyLength) {
        impulses.linearLimit = 0;
        return;
    }
    Jacobian jacobian = Jacobian::Along(a, frameA.getOrigin(), b, frameB.getOrigin(), Offset() / distance);
    writer.Spring(jacobian, error, 0, joint.spring.spring, joint.spring.damper, -kUnlimited, kUnlimited,
                  impulses.linearLimit);
}

} // namespace PhysicsKit
