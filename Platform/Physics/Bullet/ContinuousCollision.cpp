#include "Platform/Physics/Bullet/ContinuousCollision.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/BulletShape.h"
#include "Platform/Physics/Bullet/ConvexQueries.h"
#include <BulletCollision/CollisionShapes/btConvexPointCloudShape.h>

namespace PhysicsKit {

static btVector3 GetMotion(const BulletShape& shape, float seconds) {
    return shape.actor.GetSolverBody().getLinearVelocity() * seconds;
}

static btDbvtVolume GetSweptBounds(const BulletShape& shape, const btVector3& motion) {
    btDbvtVolume bounds = shape.GetBounds();
    bounds.SignedExpand(motion);
    return bounds;
}

/// A motion shorter than the skeleton's smallest half extent leaves the shape's centre on its side of any wall.
static float GetSafeDistance(const CCDSkeleton& skeleton) {
    btVector3 extents = ZeroVector();
    for (int i = 0; i < skeleton.vertexCount; ++i) extents.setMax(ToBullet(skeleton.vertices[i]).absolute());
    return extents[extents.minAxis()];
}

/// The part of `motion`, which is relative to the obstacle, that the shape's skeleton can make.
static float FindFreeFraction(const BulletShape& shape, const btVector3& motion, const BulletShape& obstacle) {
    const CCDSkeleton& skeleton = shape.GetDesc().skeleton;
    float distance = motion.length();
    if (distance <= GetSafeDistance(skeleton) || obstacle.IsRay()) return 1;
    if (shape.actor.scene.pairs.Classify(shape, obstacle) != PairKind::Contact) return 1;

    btVector3 corners[CCDSkeleton::kMaxVertices];
    for (int i = 0; i < skeleton.vertexCount; ++i) corners[i] = ToBullet(skeleton.vertices[i]);
    btConvexPointCloudShape core(corners, skeleton.vertexCount, UniformVector(1), false);
    core.setMargin(0);
    core.recalcLocalAabb();
    Hit hit;
    if (!SweepConvex(core, shape.GetTransform(), motion / distance, distance, obstacle, hit)) return 1;
    return hit.distance > 0 ? hit.distance / distance : 1; // what overlaps already is the contacts' affair
}

static void Clamp(BulletActor& actor, float fraction) {
    if (!actor.IsSleeping()) actor.motionFraction = std::min(actor.motionFraction, fraction);
}

void ContinuousCollision::ClampMotions(BulletScene& scene, float seconds) {
    m_Shapes.clear();
    for (auto& body : scene.bodies) {
        if (!body->IsSimulated()) continue;
        for (Shape* shape : body->GetShapes())
            if (ToBullet(shape).GetDesc().skeleton.vertexCount > 0) m_Shapes.push_back(&ToBullet(shape));
    }

    for (BulletShape* shape : m_Shapes) {
        btVector3 motion = GetMotion(*shape, seconds);
        if (motion.length() <= GetSafeDistance(shape->GetDesc().skeleton) || !IsUsable(motion)) continue;
        btDbvtVolume reach = GetSweptBounds(*shape, motion);
        auto stopAtImmovable = [&](BulletShape& other) {
            if (!other.actor.IsSimulated())
                Clamp(shape->actor, FindFreeFraction(*shape, motion - GetMotion(other, seconds), other));
        };
        scene.staticShapes.ForEachInBounds(reach, stopAtImmovable);
        scene.dynamicShapes.ForEachInBounds(reach, stopAtImmovable);

        for (BulletShape* other : m_Shapes) {
            if (!shape->GetDesc().isDynamicCCD && !other->GetDesc().isDynamicCCD) continue;
            btVector3 otherMotion = GetMotion(*other, seconds);
            if (!Intersect(reach, GetSweptBounds(*other, otherMotion))) continue;
            float fraction = FindFreeFraction(*shape, motion - otherMotion, *other);
            Clamp(shape->actor, fraction);
            Clamp(other->actor, fraction);
        }
    }
}

} // namespace PhysicsKit
