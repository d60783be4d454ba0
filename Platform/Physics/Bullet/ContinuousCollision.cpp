#include "Platform/Physics/Bullet/ContinuousCollision.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/ConvexQueries.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <BulletCollision/CollisionShapes/btConvexPointCloudShape.h>
#include <algorithm>

namespace PhysicsKit {

static btDbvtVolume GetSweptBounds(const BulletShape& shape, const btVector3& motion) {
    btDbvtVolume bounds = shape.GetBounds();
    bounds.SignedExpand(motion);
    return bounds;
}

/// The skeleton's smallest half extent: a shorter motion can't carry it past anything.
static float GetSafeDistance(const CCDSkeleton& skeleton) {
    btVector3 extents = ZeroVector();
    for (int i = 0; i < skeleton.vertexCount; ++i) extents.setMax(ToBullet(skeleton.vertices[i]).absolute());
    return extents[extents.minAxis()];
}

static bool SweepSkeleton(const BulletShape& shape, const btVector3& direction, float distance,
                          const BulletShape& obstacle, Hit& hit) {
    const CCDSkeleton& skeleton = shape.GetDesc().skeleton;
    btVector3 corners[CCDSkeleton::kMaxVertices];
    for (int i = 0; i < skeleton.vertexCount; ++i) corners[i] = ToBullet(skeleton.vertices[i]);
    btConvexPointCloudShape core(corners, skeleton.vertexCount, UniformVector(1), false);
    core.setMargin(0);
    core.recalcLocalAabb();
    return SweepConvex(core, shape.GetTransform(), direction, distance, obstacle, hit);
}

/// Returns the part of a motion, relative to the obstacle, that the shape can make before it hits.
static float FindFreeFraction(const BulletShape& shape, const btVector3& motion, const BulletShape& obstacle) {
    const float distance = motion.length();
    if (distance < kTinyLength || obstacle.IsRay()) return 1;
    if (shape.actor.scene.pairs.Classify(shape, obstacle) != PairKind::Contact) return 1;
    const btVector3 direction = motion / distance;
    const float safeDistance = GetSafeDistance(shape.GetDesc().skeleton);

    float free = distance;
    Hit hit;
    if (distance > safeDistance && SweepSkeleton(shape, direction, distance, obstacle, hit) && hit.distance > 0)
        free = hit.distance;
    // A skeleton that already overlaps may slide and turn on its contacts, but its centre has to stay outside.
    const float clearance = safeDistance / 2;
    if (obstacle.Raycast(FromBullet(shape.GetTransform().getOrigin()), FromBullet(direction), free + clearance, hit))
        free = std::max(0.0f, hit.distance - clearance);
    return free / distance;
}

static void Clamp(BulletActor& actor, float fraction) {
    if (!actor.IsSleeping()) actor.motionFraction = std::min(actor.motionFraction, fraction);
}

/// Whether an obstacle is immovable, or large beside the shape's body. Cards that stopped at each other would
/// tremble in their heap for ever, and a step of a heap of small boxes would take almost twice as long.
static bool IsTableFor(const BulletShape& shape, const BulletShape& obstacle) {
    constexpr float kTableSize = 2; // at least so many times as large
    const float largest = obstacle.GetBounds().Extents().length() / kTableSize;
    return !obstacle.actor.IsSimulated() || std::ranges::all_of(shape.actor.GetShapes(), [=](Shape* part) {
        return ToBullet(part).GetBounds().Extents().length() <= largest;
    });
}

/// A plank or a coin whose middle has passed a mesh or a thin table would fall on. So a step takes the middle of a body
/// to its surface, at most.
static void StopAtSurface(const BulletShape& shape, const BulletShape& obstacle) {
    constexpr float kClearance = 2e-4f; // in metres: less than half the thickness of a playing card
    if (!shape.actor.IsSimulated() || shape.actor.IsSleeping() || !IsTableFor(shape, obstacle)) return;
    const btVector3 middle = shape.GetMiddle();
    const btVector3 motion = shape.actor.GetShiftAt(middle) - obstacle.actor.GetShiftAt(middle);
    const float distance = motion.length();
    const btVector3 half = GetHalfExtents(obstacle.GetCollisionShape());
    if (obstacle.GetCollisionShape().isConvex() && half[half.minAxis()] > distance) return; // it is pushed out again
    Hit hit;
    if (!(distance > kTinyLength) || !IsUsable(motion) ||
        !obstacle.Raycast(FromBullet(middle), FromBullet(motion / distance), distance + kClearance, hit))
        return;
    const btVector3 normal = ToBullet(hit.normal);
    const float height = normal.dot(middle - ToBullet(hit.point)), approach = -normal.dot(motion);
    if (height > 0 && approach > height - kClearance)
        Clamp(shape.actor, std::max(height - kClearance, 0.0f) / approach);
}

void ContinuousCollision::ClampMotions(BulletScene& scene) {
    for (const auto& pair : scene.pairs.GetAll()) {
        if (!pair->IsSolidContact()) continue;
        StopAtSurface(*pair->a, *pair->b);
        StopAtSurface(*pair->b, *pair->a);
    }
    m_Shapes.clear();
    for (auto& body : scene.bodies) {
        if (!body->IsSimulated()) continue;
        for (Shape* shape : body->GetShapes())
            if (ToBullet(shape).GetDesc().skeleton.vertexCount > 0) m_Shapes.push_back(&ToBullet(shape));
    }

    for (BulletShape* shape : m_Shapes) {
        // An end of a spear that has struck the ground may rise while the middle of the whole body falls.
        const btVector3 motion = shape->actor.GetShiftAt(shape->GetMiddle());
        if (shape->actor.IsSleeping() || !IsUsable(motion)) continue;
        btDbvtVolume reach = GetSweptBounds(*shape, motion);
        auto stopAtImmovable = [&](BulletShape& other) {
            if (!other.actor.IsSimulated())
                Clamp(shape->actor, FindFreeFraction(*shape, motion - other.actor.shift, other));
        };
        scene.staticShapes.ForEachInBounds(reach, stopAtImmovable);
        scene.dynamicShapes.ForEachInBounds(reach, stopAtImmovable);

        if (motion.length() <= GetSafeDistance(shape->GetDesc().skeleton)) continue;
        for (BulletShape* other : m_Shapes) {
            if (!shape->GetDesc().isDynamicCCD && !other->GetDesc().isDynamicCCD) continue;
            btVector3 otherMotion = other->actor.shift;
            if (!Intersect(reach, GetSweptBounds(*other, otherMotion))) continue;
            float fraction = FindFreeFraction(*shape, motion - otherMotion, *other);
            Clamp(shape->actor, fraction);
            Clamp(other->actor, fraction);
        }
    }
}

} // namespace PhysicsKit
