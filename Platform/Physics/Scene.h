#pragma once
#include "Platform/Physics/Queries.h"
#include <cstddef>
#include <span>

namespace PhysicsKit {

class ContactReport;
class Joint;
class JointBreakReport;
class TriggerReport;
struct ActorDesc;
struct JointDesc;
struct MaterialDesc;

constexpr int kActorGroupCount = 4;

/// Something else that lives in a scene, such as a cloth.
class SceneMember {
public:
    virtual void Step(float seconds) = 0; // after the bodies have moved; never with 0
    virtual void ShapeWillBeReleased(Shape& shape) = 0;

protected:
    ~SceneMember() = default;
};

/// A world of its own, which owns what is created in it. The same calls give the same poses, bit for bit.
///
///     BodyDesc body;
///     Actor* crate = scene->CreateActor({.pose = {{0, 5, 0}, {}}, .body = &body});
///     crate->CreateShape(box);
///     crate->UpdateMassFromShapes(20);
///     scene->Simulate(0.02f);
class Scene {
public:
    virtual ~Scene() = default;

    // Creating gives null for a description that is not valid.
    virtual Actor* CreateActor(const ActorDesc& desc) = 0;
    virtual void ReleaseActor(Actor& actor) = 0; // with its shapes; its joints let go
    virtual Joint* CreateJoint(const JointDesc& desc) = 0;
    virtual void ReleaseJoint(Joint& joint) = 0;
    virtual void AddMember(SceneMember& member) = 0; // the caller's, who removes it before either goes
    virtual void RemoveMember(SceneMember& member) = 0;
    virtual bool IsEmpty() const = 0; // of actors, joints and members

    /// Its index, counting from 1 and never given out again; or -1 if it is not valid.
    virtual int CreateMaterial(const MaterialDesc& desc) = 0;
    virtual void ReleaseMaterial(int index) = 0;
    virtual const MaterialDesc& GetMaterial(int index) const = 0;
    virtual void SetMaterial(int index, const MaterialDesc& desc) = 0;

    virtual Vec3 GetGravity() const = 0;
    virtual void SetGravity(const Vec3& gravity) = 0;
    /// Whether the shapes of two collision groups meet, as all do at first.
    virtual bool GetGroupCollisionFlag(int group1, int group2) const = 0;
    virtual void SetGroupCollisionFlag(int group1, int group2, bool collide) = 0;
    /// Which ContactEvents are reported between the actors of two groups: none at first.
    virtual void SetActorGroupPairFlags(int group1, int group2, unsigned events) = 0;
    virtual void SetReports(TriggerReport* triggers, ContactReport* contacts, JointBreakReport* joints) = 0; // or null

    /// One step of exactly this length, then the reports. With 0 nothing moves, but touches are found and reported.
    virtual void Simulate(float seconds) = 0;

    // Directions are unit vectors, distances above 0. See Shape for what counts as a hit.
    virtual bool RaycastClosestShape(const Vec3& origin, const Vec3& direction, float maxDistance,
                                     const QueryFilter& filter, Hit& hit) const = 0;
    /// The nearest hit of each shape, in no order.
    virtual void RaycastAllShapes(const Vec3& origin, const Vec3& direction, float maxDistance,
                                  const QueryFilter& filter, RaycastReport& report) const = 0;
    virtual bool SweepClosestShape(const Capsule& capsule, const Vec3& direction, float maxDistance,
                                   const QueryFilter& filter, Hit& hit) const = 0;
    /// Shapes whose bounds overlap these, as many as fit. Returns their number.
    virtual size_t OverlapBounds(const Bounds& bounds, const QueryFilter& filter, std::span<Shape*> found) const = 0;
};

} // namespace PhysicsKit
