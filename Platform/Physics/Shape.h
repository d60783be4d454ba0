#pragma once
#include "Platform/Physics/Geometry.h"
#include "Platform/Physics/Queries.h"

namespace PhysicsKit {

constexpr int kCollisionGroupCount = 32;

class Shape;

struct ShapeDesc {
    Geometry geometry;
    Pose localPose;
    int group = 0; // collision group, from 0 to 31
    int material = 0;
    bool isTrigger = false; // reports what overlaps it, and stops nothing
    bool isHiddenFromRays = false;
    CCDSkeleton skeleton = {}; // keeps a fast shape from passing through static and kinematic ones
    bool isDynamicCCD = false; // the skeleton also stops at simulated shapes that have one
    /// True for a shape that carries this kinematic one along: the two don't push each other. Refilter asks again.
    bool (*isCarriedBy)(const Shape& own, const Shape& shape) = nullptr;
    void* userData = nullptr;
    int userID = 0; // the same for a shape that replaces another, and never used again; 0 for none

    bool IsValid() const;
};

/// One piece of an actor's form. Its actor owns it. All of its properties can change while it lives.
class Shape {
public:
    virtual Actor& GetActor() const = 0;
    virtual const ShapeDesc& GetDesc() const = 0; // with all changes since its creation
    void* GetUserData() const { return GetDesc().userData; }

    virtual void SetGeometry(const Geometry& geometry) = 0; // has to be of the same kind as before
    virtual void SetLocalPose(const Pose& pose) = 0;
    virtual void SetGlobalPose(const Pose& pose) = 0; // moves the shape, not its actor
    virtual void SetGroup(int group) = 0;
    virtual void SetMaterial(int material) = 0;
    virtual void SetTrigger(bool isTrigger) = 0;
    virtual void SetHiddenFromRays(bool isHidden) = 0;
    virtual void SetCCDSkeleton(const CCDSkeleton& skeleton) = 0;
    virtual void Refilter() = 0;

    virtual Pose GetGlobalPose() const = 0;
    virtual Bounds GetWorldBounds() const = 0;

    /// Directions are unit vectors. A ray misses a solid that it starts in, and the backs of triangles.
    virtual bool Raycast(const Vec3& origin, const Vec3& direction, float maxDistance, Hit& hit) const = 0;
    /// Finds where the moving capsule first touches. One that overlaps at the start hits at distance 0 if it moves
    /// deeper, and otherwise misses.
    virtual bool Sweep(const Capsule& capsule, const Vec3& direction, float maxDistance, Hit& hit) const = 0;
    /// Finds the deepest overlap, or returns false. Fast for a sphere against a box, sphere or capsule.
    virtual bool FindPenetration(const Capsule& capsule, Penetration& penetration) const = 0;

protected:
    ~Shape() = default;
};

} // namespace PhysicsKit
