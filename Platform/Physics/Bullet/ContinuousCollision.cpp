#include "Platform/Physics/Bullet/ContinuousCollision.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/ConvexQueries.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <BulletCollision/CollisionShapes/btConvexPointCloudShape.h>
#include <algorithm>

namespace PhysicsKit {

static btVector3 GetMotion(const BulletActor& actor, float seconds) {
    return actor.IsSimulated() ? actor.shift : actor.GetSolverBody().getLinearVelocity() * seconds;
}

/// How far a step takes a point of the body.
static btVector3 GetMotionAt(const BulletActor& actor, const btVector3& point, float seconds) {
    if (!actor.IsDynamic()) return ZeroVector();
    const btRigidBody& body = actor.GetSolverBody();
    const btVector3 turn = actor.IsSimulated() ? actor.turn : body.getAngularVelocity() * seconds;
    btTransform step;
    btTransformUtil::integrateTransform(btTransform::getIdentity(), GetMotion(actor, seconds), turn, 1, step);
    const btVector3 arm = point - body.getCenterOfMassPosition();
    return step * arm - arm;
}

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

/// Whether physics moves the shape now, and the obstacle is immovable or large beside the shape's body. What is stopped
/// doesn't push back: cars that catch on each other's bumpers would drive off together.
static bool IsStoppedBy(const BulletShape& shape, const BulletShape& obstacle) {
    constexpr float kTableSize = 2; // a body that physics moves counts as an obstacle if it is larger by this factor
    if (!shape.actor.IsSimulated() || shape.actor.IsSleeping() || shape.GetCollisionShape().isConcave()) return false;
    if (!obstacle.actor.IsSimulated()) return true;
    const float largest = obstacle.GetBounds().Extents().length() / kTableSize;
    return std::ranges::all_of(shape.actor.GetShapes(),
                               [=](Shape* part) { return ToBullet(part).GetBounds().Extents().length() <= largest; });
}

/// Contacts push a thin shape out on the other side of whatever its middle has passed, and meshes let go of it. So the
/// middle stays outside of what stops the shape, whatever the body's detection mode. That also holds for the jump by
/// which scripts have just moved the shape, as seen from the obstacle: a lift takes its load along.
static void KeepMiddleOutside(const BulletShape& shape, const BulletShape& obstacle, const btVector3& jump,
                              float seconds) {
    /// In metres: how near the middle may come. Even a playing card touches something before, so that nothing hovers.
    constexpr float kClearance = 2e-4f;
    constexpr int kWallsOfCorner = 3;
    constexpr float kLeastFreedom = 0.1f; // if it is too small, what is frozen in part jumps along its other axes
    if (!IsStoppedBy(shape, obstacle)) return;

    BulletActor& actor = shape.actor;
    btVector3 middle = shape.GetMiddle();
    const btVector3 retreat = GetMotionAt(obstacle.actor, middle, seconds);
    btVector3 motion = GetMotionAt(actor, middle, seconds) - retreat + jump;
    middle -= jump;
    for (int wall = 0;; ++wall) {
        const float distance = motion.length();
        if (!(distance > kTinyLength)) return;
        Hit hit;
        if (!obstacle.Raycast(FromBullet(middle), FromBullet(motion / distance), distance + kClearance, hit)) return;
        if (wall == kWallsOfCorner) { // wedged, such as between the slopes of a valley
            actor.shift -= motion * actor.GetSolverBody().getLinearFactor();
            return;
        }
        const btVector3 normal = ToBullet(hit.normal);
        const float height = normal.dot(middle - ToBullet(hit.point));
        // Nearer than the least height, rounding would carry it through.
        const float excess = std::clamp(height, kClearance / 2, kClearance) - (height + normal.dot(motion));
        if (excess <= 0) return;
        btRigidBody& body = actor.GetSolverBody();
        const btVector3 free = normal * body.getLinearFactor(); // 0 along frozen axes
        if (free.length2() < kLeastFreedom) return;
        const btVector3 way = free / free.length2();
        motion += way * excess; // it may slide on, and turn
        actor.shift += way * excess;
        if (height > 2 * kClearance) continue; // it has just arrived, and may bounce
        const float fall = normal.dot(retreat / seconds - body.getLinearVelocity());
        body.setLinearVelocity(body.getLinearVelocity() + way * btClamped(fall, 0.0f, excess / seconds));
    }
}

/// Returns 0 for what physics moves, 1 for what only scripts and animations move, and 2 for what stands still.
static int GetSteadiness(const BulletActor& actor) { return !actor.IsSimulated() + !actor.IsDynamic(); }

void ContinuousCollision::ClampMotions(BulletScene& scene, float seconds) {
    for (int steadiness = 0; steadiness <= 2; ++steadiness) { // the floor comes last, so that nothing is pushed through
        for (const auto& pair : scene.pairs.GetAll()) {
            if (pair->kind != PairKind::Contact || pair->a->IsRay()) continue; // a ray never is the second
            if (GetSteadiness(pair->a->actor) + GetSteadiness(pair->b->actor) != steadiness) continue;
            KeepMiddleOutside(*pair->a, *pair->b, pair->jump, seconds);
            KeepMiddleOutside(*pair->b, *pair->a, -pair->jump, seconds);
        }
    }
    m_Shapes.clear();
    for (auto& body : scene.bodies) {
        if (!body->IsSimulated()) continue;
        for (Shape* shape : body->GetShapes())
            if (ToBullet(shape).GetDesc().skeleton.vertexCount > 0) m_Shapes.push_back(&ToBullet(shape));
    }

    for (BulletShape* shape : m_Shapes) {
        btVector3 motion = GetMotion(shape->actor, seconds);
        if (shape->actor.IsSleeping() || !IsUsable(motion)) continue;
        btDbvtVolume reach = GetSweptBounds(*shape, motion);
        auto stopAtImmovable = [&](BulletShape& other) {
            if (!other.actor.IsSimulated())
                Clamp(shape->actor, FindFreeFraction(*shape, motion - GetMotion(other.actor, seconds), other));
        };
        scene.staticShapes.ForEachInBounds(reach, stopAtImmovable);
        scene.dynamicShapes.ForEachInBounds(reach, stopAtImmovable);

        if (motion.length() <= GetSafeDistance(shape->GetDesc().skeleton)) continue;
        for (BulletShape* other : m_Shapes) {
            if (!shape->GetDesc().isDynamicCCD && !other->GetDesc().isDynamicCCD) continue;
            btVector3 otherMotion = GetMotion(other->actor, seconds);
            if (!Intersect(reach, GetSweptBounds(*other, otherMotion))) continue;
            float fraction = FindFreeFraction(*shape, motion - otherMotion, *other);
            Clamp(shape->actor, fraction);
            Clamp(other->actor, fraction);
        }
    }
}

} // namespace PhysicsKit
