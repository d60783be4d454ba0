#pragma once
#include "Platform/Physics/Pose.h"
#include <span>

namespace PhysicsKit {

class Scene;
class Shape;
struct ShapeDesc;

/// Seconds that a body stays awake after it was woken or last moved fast enough.
constexpr float kWakeInterval = 0.39999998f;

/// Axes of the world.
enum FrozenAxes : int {
    kFreezePositionX = 2,
    kFreezePositionY = 4,
    kFreezePositionZ = 8,
    kFreezeRotationX = 16,
    kFreezeRotationY = 32,
    kFreezeRotationZ = 64,
    kFreezeAll = 126
};

enum class ForceMode : int {
    Force = 0,          // during the next step
    Impulse = 1,        // at once
    VelocityChange = 2, // at once, whatever the mass
    Acceleration = 5    // during the next step, whatever the mass
};

/// All that makes an actor dynamic.
struct BodyDesc {
    float mass = 1;
    Pose massPose;         // the centre of mass and the principal axes, in the actor's space
    Vec3 inertia{1, 1, 1}; // about those axes
    Vec3 linearVelocity;   // of the centre of mass
    Vec3 angularVelocity;
    float linearDamping = 0; // the part of the velocity that is lost in a second
    float angularDamping = 0.05f;
    float wakeCounter = kWakeInterval;
    int solverIterations = 6;
    int frozenAxes = 0;
    bool useGravity = true;
    bool isKinematic = false;
};

struct ActorDesc {
    Pose pose;
    const BodyDesc* body = nullptr; // null for a static actor
    int group = 0;                  // which contacts are reported: see Scene::SetActorGroupPairFlags
    void* userData = nullptr;
};

/// Shapes that move as one. Whatever concerns a body does nothing for a static actor, and answers zero.
class Actor {
public:
    virtual Scene& GetScene() const = 0;
    virtual void* GetUserData() const = 0;
    virtual void SetGroup(int group) = 0;
    virtual bool IsDynamic() const = 0; // it has a body, kinematic or not

    // None of these changes the mass.
    virtual Shape* CreateShape(const ShapeDesc& desc) = 0; // null if invalid
    virtual void ReleaseShape(Shape& shape) = 0;           // what it touched wakes, and hears of no end of touch
    virtual std::span<Shape* const> GetShapes() const = 0; // in the order of their creation

    /// Of the actor's own origin, not of the centre of mass.
    virtual const Pose& GetGlobalPose() const = 0;
    virtual void SetGlobalPose(const Pose& pose) = 0; // a teleport, which wakes it
    /// A kinematic body gets there during the next step, and pushes what is in its way.
    virtual void MoveGlobalPosition(const Vec3& position) = 0;
    virtual void MoveGlobalOrientation(const Quat& rotation) = 0;

    virtual BodyDesc SaveBodyToDesc() const = 0;
    virtual float GetMass() const = 0;
    virtual void SetMassProperties(float mass, const Pose& massPose, const Vec3& inertia) = 0;
    /// Spreads the mass evenly over all shapes but triggers and swept capsules. Without any, only the mass changes.
    virtual void UpdateMassFromShapes(float totalMass) = 0;
    virtual void SetDamping(float linear, float angular) = 0;
    virtual bool UsesGravity() const = 0;
    virtual void SetUseGravity(bool useGravity) = 0;
    virtual bool IsKinematic() const = 0;
    virtual void SetKinematic(bool isKinematic) = 0;
    virtual void SetFrozenAxes(int axes) = 0;

    // In world space. Setting and pushing wake the body, and leave a kinematic one alone.
    virtual Vec3 GetLinearVelocity() const = 0;
    virtual Vec3 GetAngularVelocity() const = 0;
    virtual Vec3 GetPointVelocity(const Vec3& point) const = 0;
    virtual void SetLinearVelocity(const Vec3& velocity) = 0;
    virtual void SetAngularVelocity(const Vec3& velocity) = 0;
    virtual void AddForce(const Vec3& force, ForceMode mode) = 0;
    virtual void AddTorque(const Vec3& torque, ForceMode mode) = 0;
    virtual void AddForceAtPoint(const Vec3& force, const Vec3& point, ForceMode mode) = 0;

    /// Bodies that touch or are joined sleep and wake together.
    virtual bool IsSleeping() const = 0;
    virtual void WakeUp() = 0;

protected:
    ~Actor() = default;
};

} // namespace PhysicsKit
