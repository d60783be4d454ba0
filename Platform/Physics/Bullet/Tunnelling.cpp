#include "Platform/Physics/Bullet/Tunnelling.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <algorithm>

namespace PhysicsKit {

/// Whether physics moves the shape now, and the obstacle is immovable or large beside the shape's body. What is stopped
/// doesn't push back, so bodies of like size don't stop each other: cars that catch on each other's bumpers would drive
/// off together.
static bool IsStoppedBy(const BulletShape& shape, const BulletShape& obstacle) {
    constexpr float kTableSize = 2; // a body that physics moves counts as an obstacle if it is larger by this factor
    if (!shape.actor.IsSimulated() || shape.actor.IsSleeping() || shape.GetCollisionShape().isConcave()) return false;
    if (!obstacle.actor.IsSimulated()) return true;
    const float largest = obstacle.GetBounds().Extents().length() / kTableSize;
    return std::ranges::all_of(shape.actor.GetShapes(),
                               [=](Shape* part) { return ToBullet(part).GetBounds().Extents().length() <= largest; });
}

/// The jump is the way by which scripts have just moved the shape, as seen from the obstacle. It can't lead through
/// that either: a lift takes its load along.
static void KeepMiddleOutside(const BulletShape& shape, const BulletShape& obstacle, const btVector3& jump,
                              float seconds) {
    /// In metres: how near the middle may come. Even a playing card touches something before, so that nothing hovers.
    constexpr float kClearance = 2e-4f;
    constexpr float kRounding = kClearance / 8; // in metres: what is left after a correction isn't another wall
    constexpr int kWallsOfCorner = 3;
    constexpr float kLeastFreedom = 0.1f; // if it is too small, what is frozen in part jumps along its other axes
    if (!IsStoppedBy(shape, obstacle)) return;

    BulletActor& actor = shape.actor;
    btVector3 middle = shape.GetMiddle();
    const btVector3 retreat = obstacle.actor.GetShiftAt(middle);
    btVector3 motion = actor.GetShiftAt(middle) - retreat + jump;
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
        if (excess <= kRounding) return;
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

void StopTunnelling(BulletScene& scene, float seconds) {
    for (int steadiness = 0; steadiness <= 2; ++steadiness) { // the floor comes last, so that nothing is pushed through
        for (const auto& pair : scene.pairs.GetAll()) {
            if (!pair->IsSolidContact()) continue;
            if (GetSteadiness(pair->a->actor) + GetSteadiness(pair->b->actor) != steadiness) continue;
            KeepMiddleOutside(*pair->a, *pair->b, pair->scripted.jump, seconds);
            KeepMiddleOutside(*pair->b, *pair->a, -pair->scripted.jump, seconds);
        }
    }
}

} // namespace PhysicsKit
