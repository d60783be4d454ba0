#pragma once
#include "Platform/Physics/Pose.h"
#include <span>

// Callbacks that a scene makes at the end of each step, on the thread that steps it. They may read the scene, but not
// change it. Shapes and actors that have been released are never reported.
namespace PhysicsKit {

class Actor;
class Joint;
class Shape;

enum class TriggerStatus : int { Enter = 1, Leave = 2, Stay = 4 };

class TriggerReport {
public:
    /// Called once a step for each overlapping pair of shapes in which at least one is a trigger and at least one
    /// belongs to a body, and once more when the two have separated.
    virtual void OnTrigger(Shape& trigger, Shape& other, TriggerStatus status) = 0;

protected:
    ~TriggerReport() = default;
};

enum ContactEvents : unsigned {
    kStartOfTouch = 2,
    kEndOfTouch = 4,
    kContinuingTouch = 8 // in each step between those two, while one of the actors is awake
};

struct ContactPoint {
    Shape* shapes[2];
    Vec3 point;
    Vec3 normal; // from the second shape to the first
};

struct ContactPair {
    Actor* actors[2];
    Vec3 velocities[2];       // linear velocities at the start of the step, before the impact
    Vec3 sumNormalForce = {}; // on the first actor, in N
    Vec3 sumFrictionForce = {};
    std::span<const ContactPoint> points = {};
};

class ContactReport {
public:
    /// Called at most once a step for each pair of actors. The pair and its points are valid during the call.
    virtual void OnContactNotify(const ContactPair& pair, unsigned events) = 0;

protected:
    ~ContactReport() = default;
};

class JointBreakReport {
public:
    /// `load` is the force or torque that broke the joint, which is released right after the call.
    virtual void OnJointBreak(float load, Joint& joint) = 0;

protected:
    ~JointBreakReport() = default;
};

} // namespace PhysicsKit
