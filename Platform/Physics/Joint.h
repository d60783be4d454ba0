#pragma once
#include "Platform/Physics/Geometry.h"

namespace PhysicsKit {

class Actor;

/// Where a joint holds an actor, in the actor's space. The frame's x is the axis, its y the normal.
struct JointFrame {
    Vec3 anchor;
    Vec3 axis{1, 0, 0};
    Vec3 normal{0, 1, 0};
};

/// Hard while its spring is 0; otherwise the spring and the damping act beyond it.
struct JointLimit {
    float value = 0;
    float restitution = 0;
    float spring = 0;
    float damping = 0;
};

/// Turns about the axis. Its angle is that of the first actor against the second, and counts whole turns.
struct RevoluteJointDesc {
    bool useLimits = false;
    JointLimit low, high;
    bool useSpring = false;
    Spring spring;
    bool useMotor = false;
    float motorVelocity = 0;
    float motorMaxTorque = 0;
    bool motorSpinsFreely = false; // it never brakes
};

/// A spring that acts while the anchors are nearer or farther than this.
struct DistanceJointDesc {
    float minDistance = 0;
    float maxDistance = 0;
    Spring spring;
};

enum class JointMotion : int { Locked, Limited, Free };
enum class JointProjection : int { None, PositionAndRotation, PositionOnly };

struct JointDriveDesc {
    enum Mode : int { kPosition = 1, kVelocity = 2 };
    int mode = 0; // kVelocity alone is a motor, which ignores spring and damping
    float spring = 0;
    float damping = 0;
    float forceLimit = kUnlimited;
};

/// Six degrees of freedom. Limits and targets describe the second frame as the first one sees it: it twists about x,
/// and swings about y (swing 1) and z (swing 2).
struct D6JointDesc {
    JointMotion linearMotion[3] = {JointMotion::Free, JointMotion::Free, JointMotion::Free};
    JointMotion twistMotion = JointMotion::Free;
    JointMotion swing1Motion = JointMotion::Free;
    JointMotion swing2Motion = JointMotion::Free;
    JointLimit linearLimit; // a distance, over all limited axes together
    JointLimit twistLow, twistHigh;
    JointLimit swing1Limit, swing2Limit; // to both sides; together an elliptic cone

    JointDriveDesc linearDrive[3];
    JointDriveDesc twistDrive, swingDrive, slerpDrive;
    bool useSlerpDrive = false; // instead of the other two
    Pose drivePose;
    Vec3 driveLinearVelocity;
    Vec3 driveAngularVelocity;

    /// Locked axes that a step leaves farther apart than this are put right by a teleport.
    JointProjection projection = JointProjection::None;
    float projectionDistance = 0.1f;
    float projectionAngle = 0.0872665f;
};

struct JointDesc {
    Actor* actors[2] = {}; // dynamic ones; null is the world, and its frame is in world space
    JointFrame frames[2];
    float maxForce = kUnlimited; // beyond either the joint breaks
    float maxTorque = kUnlimited;
    bool enableCollision = false; // between its two actors
    void* userData = nullptr;
    std::variant<D6JointDesc, RevoluteJointDesc, DistanceJointDesc> kind;

    bool IsValid() const;
};

class Joint {
public:
    virtual const JointDesc& GetDesc() const = 0;
    virtual void LoadFromDesc(const JointDesc& desc) = 0; // with the same actors
    /// False once one of its actors was released: it then has none, holds nothing, and waits to be released.
    virtual bool IsSimulating() const = 0;

protected:
    ~Joint() = default;
};

} // namespace PhysicsKit
