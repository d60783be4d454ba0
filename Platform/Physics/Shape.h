#pragma once
#include "Platform/Physics/Geometry.h"
#include "Platform/Physics/Queries.h"

namespace PhysicsKit {

constexpr int kCollisionGroupCount = 32;

struct ShapeDesc {
    Geometry geometry;
    Pose localPose;
    int group = 0; // collision group
    int material = 0;
    bool isTrigger = false; // it reports what overlaps it, and stops nothing
    bool isHiddenFromRays = false;
    CCDSkeleton skeleton = {}; // stops it at static and kinematic shapes,
    bool isDynamicCCD = false; // and with this also at dynamic ones that have a skeleton
    void* userData = nullptr;

    bool IsValid() const;
};

/// A piece of an actor. Everything about it changes in place.
class Shape {
public:
    virtual Actor& GetActor() const = 0;
    virtual const ShapeDesc& GetDesc() const = 0; // as it is now
    void* GetUserData() const { return GetDesc().userData; }

    virtual void SetGeometry(const Geometry& geometry) = 0; // of the same kind
    virtual void SetLocalPose(const Pose& pose) = 0;
    virtual void SetGlobalPose(const Pose& pose) = 0; // the actor stays
    virtual void SetGroup(int group) = 0;
    virtual void SetMaterial(int material) = 0;
    virtual void SetTrigger(bool isTrigger) = 0;
    virtual void SetHiddenFromRays(bool isHidden) = 0;
    virtual void SetCCDSkeleton(const CCDSkeleton& skeleton) = 0;

    virtual Pose GetGlobalPose() const = 0;
    virtual Bounds GetWorldBounds() const = 0;

    /// Directions are unit vectors. A ray misses a solid that it starts in, and the backs of triangles.
    virtual bool Raycast(const Vec3& origin, const Vec3& direction, float maxDistance, Hit& hit) const = 0;
    /// Where the moving capsule first touches. One that overlaps at the start hits at distance 0 if it moves deeper.
    virtual bool Sweep(const Capsule& capsule, const Vec3& direction, float maxDistance, Hit& hit) const = 0;
    /// The deepest overlap, if there is one. Fast for a sphere against a box, sphere or capsule.
    virtual bool FindPenetration(const Capsule& capsule, Penetration& penetration) const = 0;

protected:
    ~Shape() = default;
};

} // namespace PhysicsKit
