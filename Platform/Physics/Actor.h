#pragma once
#include "Platform/Physics/Pose.h"
#include <span>

namespace PhysicsKit {

class Scene;
class Shape;
struct ShapeDesc;

/// Seconds that a body stays awake after it was woken or last moved fast enough.
constexpr float kWakeInterval = 0.39999998f;

/// World axes along which a body can't move, or about which it can't turn. Values may be combined.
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
    Force = 0,          // N, acts during the next step
    Impulse = 1,        // N s, changes the velocity at once
    VelocityChange = 2, // m/s, added to the velocity at once, whatever the mass
    Acceleration = 5    // m/s^2, acts during the next step, whatever the mass
};

/// The rigid body of a dynamic actor.
struct BodyDesc {
    float mass = 1;
    Pose massPose;         // the centre of mass and the principal axes, in the actor's space
    Vec3 inertia{1, 1, 1}; // principal moments of inertia, in kg m^2
    Vec3 linearVelocity;   // of the centre of mass, in world space
    Vec3 angularVelocity;
    float linearDamping = 0; // the part of the velocity that is lost in a second; may be above 1
    float angularDamping = 0.05f;
    float wakeCounter = kWakeInterval; // seconds until it may fall asleep
    int solverIterations = 6;          // more make piles and loops of joints stiffer; time grows in proportion
    int frozenAxes = 0;                // FrozenAxes
    bool useGravity = true;
    bool isKinematic = false;
};

struct ActorDesc {
    Pose pose;
    const BodyDesc* body = nullptr; // null for a static actor; copied
    int group = 0;                  // selects the contacts that are reported: see Scene::SetActorGroupPairFlags
    void* userData = nullptr;

    bool IsValid() const;
};

/// Shapes that move as one. Its scene owns it, and it owns its shapes. On a static actor, the setters of a body's
/// properties do nothing, and the getters return zero.
class Actor {
public:
    virtual Scene& GetScene() const = 0;
    virtual void* GetUserData() const = 0;
    virtual void SetGroup(int group) = 0;
    virtual bool IsDynamic() const = 0; // true with a body, kinematic or not

    // Creating or releasing a shape leaves the actor's mass as it is: see UpdateMassFromShapes.
    virtual Shape* CreateShape(const ShapeDesc& desc) = 0; // null, with a report, if the description is not valid
    virtual void ReleaseShape(Shape& shape) = 0;           // wakes bodies that it touched; reports no end of touch
    virtual std::span<Shape* const> GetShapes() const = 0; // in the order of their creation

    /// The pose of the actor's own origin, not of its centre of mass.
    virtual const Pose& GetGlobalPose() const = 0;
    virtual void SetGlobalPose(const Pose& pose) = 0; // teleports the actor and wakes it
    /// A kinematic body moves there during the next step, and pushes what is in its way.
    virtual void MoveGlobalPosition(const Vec3& position) = 0;
    virtual void MoveGlobalOrientation(const Quat& rotation) = 0;
    virtual Pose GetTargetPose() const = 0; // where the next step takes a kinematic body; else its own pose
    virtual BodyDesc SaveBodyToDesc() const = 0;
    virtual float GetMass() const = 0;
    virtual void SetMassProperties(float mass, const Pose& massPose, const Vec3& inertia) = 0;
    /// Finds centre of mass and inertia as if the shapes were solids of one density. Triggers and swept capsules don't
    /// count; if there are no other shapes, only the mass changes.
    virtual void UpdateMassFromShapes(float totalMass) = 0;
    virtual void SetDamping(float linear, float angular) = 0;
    virtual bool UsesGravity() const = 0;
    virtual void SetUseGravity(bool useGravity) = 0;
    virtual bool IsKinematic() const = 0;
    virtual void SetKinematic(bool isKinematic) = 0;
    virtual void SetFrozenAxes(int axes) = 0;
    // Vectors are in world space. Setters and forces wake a simulated body, and do nothing to a kinematic one.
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
