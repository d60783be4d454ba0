#pragma once
#include "Platform/Physics/Queries.h"
#include <cstddef>
#include <span>

/// The rigid-body kit: scenes of actors, shapes and joints that know nothing of game objects. Units are metres,
/// kilograms, seconds and radians. Values that make no sense (NaN, infinity, a negative size) are refused and reported
/// to the Sdk's output stream, and what was there before stays.
namespace PhysicsKit {

class ContactReport;
class Joint;
class JointBreakReport;
class TriggerReport;
struct ActorDesc;
struct JointDesc;
struct MaterialDesc;

constexpr int kActorGroupCount = 4;

/// An object of another kind that is simulated with a scene, such as a cloth.
class SceneMember {
public:
    virtual void Step(float seconds) = 0; // after the bodies have moved; not called for steps of length 0
    virtual void ShapeWasCreated(Shape& shape) = 0;
    virtual void ShapeWillBeReleased(Shape& shape) = 0;

protected:
    ~SceneMember() = default;
};

/// A world of its own, which owns what is created in it. The same calls give the same poses, bit for bit.
///
/// One thread at a time may change or step a scene, but different scenes may be stepped at the same time. Only one
/// thread creates and deletes scenes. Queries are const: any number of threads may run them while nobody changes the
/// scene.
///
///     BodyDesc body;
///     Actor* crate = scene->CreateActor({.pose = {{0, 5, 0}, {}}, .body = &body});
///     crate->CreateShape(box);
///     crate->UpdateMassFromShapes(20);
///     scene->Simulate(0.02f);
class Scene {
public:
    virtual ~Scene() = default;

    // Creating returns null, with a report, for a description that is not valid.
    virtual Actor* CreateActor(const ActorDesc& desc) = 0;
    virtual void ReleaseActor(Actor& actor) = 0; // with its shapes; its joints stay, but hold nothing any more
    virtual Joint* CreateJoint(const JointDesc& desc) = 0;
    virtual void ReleaseJoint(Joint& joint) = 0;
    virtual void AddMember(SceneMember& member) = 0; // not owned; to be removed before it or the scene ends
    virtual void RemoveMember(SceneMember& member) = 0;
    virtual bool IsEmpty() const = 0; // true without actors, joints and members

    /// Returns the material's index, from 1 on and never used again, or -1 if the description is not valid.
    virtual int CreateMaterial(const MaterialDesc& desc) = 0;
    virtual void ReleaseMaterial(int index) = 0;
    virtual const MaterialDesc& GetMaterial(int index) const = 0;
    virtual void SetMaterial(int index, const MaterialDesc& desc) = 0;

    virtual Vec3 GetGravity() const = 0;
    virtual void SetGravity(const Vec3& gravity) = 0; // a change wakes the bodies that fall
    /// Whether shapes of two collision groups collide. At first, all do.
    virtual bool GetGroupCollisionFlag(int group1, int group2) const = 0;
    virtual void SetGroupCollisionFlag(int group1, int group2, bool collide) = 0;
    /// Selects the ContactEvents that are reported between the actors of two groups. At first, none are.
    virtual void SetActorGroupPairFlags(int group1, int group2, unsigned events) = 0;
    /// Any of them may be null. They have to outlive the scene's last step.
    virtual void SetReports(TriggerReport* triggers, ContactReport* contacts, JointBreakReport* joints) = 0;

    /// One step of exactly this length, then the reports. With 0 nothing moves, but touches are found and reported.
    virtual void Simulate(float seconds) = 0;

    // Directions are unit vectors, distances above 0. See Shape for what counts as a hit.
    virtual bool RaycastClosestShape(const Vec3& origin, const Vec3& direction, float maxDistance,
                                     const QueryFilter& filter, Hit& hit) const = 0;
    /// Reports the nearest hit on each shape, in no order.
    virtual void RaycastAllShapes(const Vec3& origin, const Vec3& direction, float maxDistance,
                                  const QueryFilter& filter, RaycastReport& report) const = 0;
    virtual bool SweepClosestShape(const Capsule& capsule, const Vec3& direction, float maxDistance,
                                   const QueryFilter& filter, Hit& hit) const = 0;
    /// Fills `found` with shapes whose bounds overlap these, and returns their number. A full span may mean that there
    /// are more.
    virtual size_t OverlapBounds(const Bounds& bounds, const QueryFilter& filter, std::span<Shape*> found) const = 0;
};

} // namespace PhysicsKit
