#pragma once
#include "Platform/Physics/Geometry.h"

namespace PhysicsKit {

class Actor;

/// Where a joint holds an actor, in the actor's space. The frame's x axis is `axis`, its y axis `normal`.
struct JointFrame {
    Vec3 anchor;
    Vec3 axis{1, 0, 0};
    Vec3 normal{0, 1, 0};
};

/// A bound on a distance or an angle. With a spring of 0 it is hard; otherwise it gives way against spring and damping.
struct JointLimit {
    float value = 0;       // m or rad
    float restitution = 0; // 0 to 1: the part of the speed with which a hard limit throws back
    float spring = 0;
    float damping = 0;
};

/// A hinge about the x axis. Its angle is that of the first actor relative to the second, and counts whole turns.
struct RevoluteJointDesc {
    bool useLimits = false;
    JointLimit low, high;
    bool useSpring = false;
    Spring spring;
    bool useMotor = false;
    float motorVelocity = 0;
    float motorMaxTorque = 0;
    bool motorSpinsFreely = false; // the motor accelerates, but never brakes
};

/// A spring between the anchors, which acts while their distance is outside this range.
struct DistanceJointDesc {
    float minDistance = 0;
    float maxDistance = 0;
    Spring spring;
};

enum class JointMotion : int { Locked, Limited, Free };
enum class JointProjection : int { None, PositionAndRotation, PositionOnly };

/// Pulls one degree of freedom towards a target position, a target speed or both.
struct JointDriveDesc {
    enum Mode : int { kPosition = 1, kVelocity = 2 };
    int mode = 0; // kVelocity alone is a motor, which ignores spring and damping
    float spring = 0;
    float damping = 0;
    float forceLimit = kUnlimited;
};

/// Six degrees of freedom. Limits and targets describe the second frame relative to the first: it twists about x, and
/// swings about y (swing 1) and z (swing 2).
struct D6JointDesc {
    JointMotion linearMotion[3] = {JointMotion::Free, JointMotion::Free, JointMotion::Free};
    JointMotion twistMotion = JointMotion::Free;
    JointMotion swing1Motion = JointMotion::Free;
    JointMotion swing2Motion = JointMotion::Free;
    JointLimit linearLimit; // of the distance between the anchors along all limited axes together
    JointLimit twistLow, twistHigh;
    JointLimit swing1Limit, swing2Limit; // half angles, to both sides; two limited swings form an elliptic cone

    JointDriveDesc linearDrive[3];
    JointDriveDesc twistDrive, swingDrive, slerpDrive;
    bool useSlerpDrive = false; // replaces the twist and swing drives
    Pose drivePose;
    Vec3 driveLinearVelocity;
    Vec3 driveAngularVelocity;

    /// Projection teleports a body back when a step leaves locked axes farther apart than these tolerances. If they are
    /// too small, a joint under load teleports its bodies in every step, and they never sleep.
    JointProjection projection = JointProjection::None;
    float projectionDistance = 0.1f;    // m
    float projectionAngle = 0.0872665f; // rad
};

struct JointDesc {
    Actor* actors[2] = {}; // dynamic ones; null stands for the world, whose frame is in world space
    JointFrame frames[2];
    float maxForce = kUnlimited;  // N; under a greater load the joint breaks
    float maxTorque = kUnlimited; // Nm
    bool enableCollision = false; // lets the shapes of the two actors collide
    void* userData = nullptr;
    std::variant<D6JointDesc, RevoluteJointDesc, DistanceJointDesc> kind;

    bool IsValid() const;
};

/// Constrains the motion of an actor against another one or the world. Its scene owns it.
class Joint {
public:
    virtual const JointDesc& GetDesc() const = 0;
    virtual void LoadFromDesc(const JointDesc& desc) = 0; // has to name the same actors
    /// Returns false once one of its actors has been released. The joint then has no actors and no effect, and remains
    /// until it is released itself.
    virtual bool IsSimulating() const = 0;

protected:
    ~Joint() = default;
};

} // namespace PhysicsKit
