#pragma once
#include "Platform/Physics/Pose.h"
#include <span>

// What a scene tells at the end of a step. A report only takes notes: it must not change the scene. Released shapes and
// actors are never mentioned.
namespace PhysicsKit {

class Actor;
class Joint;
class Shape;

enum class TriggerStatus : int { Enter = 1, Leave = 2, Stay = 4 };

class TriggerReport {
public:
    /// Once a step for each pair of shapes of which one is a trigger, or both, and one belongs to a body.
    virtual void OnTrigger(Shape& trigger, Shape& other, TriggerStatus status) = 0;

protected:
    ~TriggerReport() = default;
};

enum ContactEvents : unsigned {
    kStartOfTouch = 2,
    kEndOfTouch = 4,
    kContinuingTouch = 8 // in the steps between, while one of the two is awake
};

struct ContactPoint {
    Shape* shapes[2];
    Vec3 point;
    Vec3 normal; // from the second shape to the first
};

struct ContactPair {
    Actor* actors[2];
    Vec3 velocities[2];  // linear, as the step began: those of the impact
    Vec3 sumNormalForce; // on the first actor
    Vec3 sumFrictionForce;
    std::span<const ContactPoint> points;
};

class ContactReport {
public:
    virtual void OnContactNotify(const ContactPair& pair, unsigned events) = 0; // once a step for each pair of actors

protected:
    ~ContactReport() = default;
};

class JointBreakReport {
public:
    /// With the force or torque that broke it. The scene releases the joint right afterwards.
    virtual void OnJointBreak(float load, Joint& joint) = 0;

protected:
    ~JointBreakReport() = default;
};

} // namespace PhysicsKit
