#pragma once
#include "Platform/Physics/Bullet/Shapes/BulletHeightField.h"
#include "Platform/Physics/Bullet/Shapes/MassProperties.h"
#include "Platform/Physics/Shape.h"
#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>

namespace PhysicsKit {

class BulletActor;
class ShapeTree;
struct ShapePair;

/// The state of a wheel that lasts from step to step. The solver starts from the impulses of the last step.
struct WheelState {
    float rimSpeed = 0; // m/s, forwards
    float springImpulse = 0;
    float stopImpulse = 0; // of the hard stop where the suspension is fully compressed
    float longitudinalImpulse = 0;
    float lateralImpulse = 0;
};

/// Each shape is a collision object of its own, with a leaf in one of its scene's trees.
class BulletShape final : public Shape {
public:
    BT_DECLARE_ALIGNED_ALLOCATOR();
    BulletShape(BulletActor& actor, const ShapeDesc& desc);
    ~BulletShape();

    Actor& GetActor() const override;
    const ShapeDesc& GetDesc() const override { return m_Desc; }
    void SetGeometry(const Geometry& geometry) override;
    void SetLocalPose(const Pose& pose) override;
    void SetGlobalPose(const Pose& pose) override;
    void SetGroup(int group) override;
    void SetMaterial(int material) override { m_Desc.material = material; }
    void SetTrigger(bool isTrigger) override;
    void SetHiddenFromRays(bool isHidden) override { m_Desc.isHiddenFromRays = isHidden; }
    void SetCCDSkeleton(const CCDSkeleton& skeleton) override;
    void Refilter() override;
    Pose GetGlobalPose() const override { return FromBullet(GetTransform()); }
    Bounds GetWorldBounds() const override { return {FromBullet(m_Bounds.Mins()), FromBullet(m_Bounds.Maxs())}; }
    bool Raycast(const Vec3& origin, const Vec3& direction, float maxDistance, Hit& hit) const override;
    bool Sweep(const Capsule& capsule, const Vec3& direction, float maxDistance, Hit& hit) const override;
    bool FindPenetration(const Capsule& capsule, Penetration& penetration) const override;

    template <class Kind> const Kind* As() const { return std::get_if<Kind>(&m_Desc.geometry); }
    /// True for wheels and swept capsules, which find their contacts with a ray.
    bool IsRay() const { return As<WheelGeometry>() || (As<CapsuleGeometry>() && As<CapsuleGeometry>()->isSwept); }
    /// True for a wall or trigger that was scaled to nothing: it stops nobody, and notices nobody. What is simulated
    /// keeps its contacts at any size, or it would fall through its floor before it grows.
    bool HasVanished() const;
    bool Passes(const QueryFilter& filter) const;
    int GetMaterialAt(int triangle) const;
    MassProperties GetMassProperties() const; // in the actor's space, for a density of 1

    const btCollisionObject& GetCollisionObject() const { return m_Object; }
    const btCollisionShape& GetCollisionShape() const { return *m_Object.getCollisionShape(); }
    const btTransform& GetTransform() const { return m_Object.getWorldTransform(); }
    btVector3 GetMiddle() const; // a point inside it, unless it is a mesh
    const btDbvtVolume& GetBounds() const { return m_Bounds; }
    const btDbvtVolume& GetFatBounds() const { return m_Leaf->volume; }

    void FollowActor(const btVector3& expectedMotion); // after the actor moved in a step
    void FollowTeleport();                             // after a move between steps; wakes the bodies that it touched
    /// Moves what the narrow phase sees of it meanwhile. It returns to the very same place: moved back by the way, a
    /// floor would lie elsewhere by a rounding error after each landing, and the same throw go another way.
    void WhileShifted(const btVector3& way, auto act) {
        btVector3& origin = m_Object.getWorldTransform().getOrigin();
        const btVector3 place = origin;
        origin += way;
        act();
        origin = place;
    }

    BulletActor& actor;
    const uint32_t serialNumber; // among all shapes that its scene ever had
    std::vector<ShapePair*> pairs;
    int searchIndex = -1; // among the shapes that search for new pairs in the next step; -1 if it doesn't
    WheelState wheel;

private:
    void BuildCollisionShape();
    void UpdateTransformAndBounds();
    ShapeTree& GetTree() const;

    ShapeDesc m_Desc;
    btTransform m_LocalTransform;
    btDbvtVolume m_Bounds;
    btDbvtNode* m_Leaf;
    btCollisionObject m_Object;
    std::variant<std::monostate, btBoxShape, btSphereShape, btCapsuleShape, HeightFieldShape> m_OwnShape;
};

inline BulletShape& ToBullet(Shape* shape) { return static_cast<BulletShape&>(*shape); }

} // namespace PhysicsKit
