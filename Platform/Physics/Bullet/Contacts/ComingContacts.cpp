#include "Platform/Physics/Bullet/Contacts/ComingContacts.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Contacts/CorrectedContacts.h"
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/ConvexQueries.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <algorithm>

namespace PhysicsKit {

/// In metres: more than the error of the distance between shapes that are apart.
static constexpr float kDistanceError = 1e-4f;
/// The sine of the steepest way that counts as level.
static constexpr float kLevel = 0.001f;
/// In metres: how far above the ground something slides as it looks for walls.
static constexpr float kLift = 0.001f;
/// In metres: how far a shape may be in a mesh to find its contacts there.
static constexpr float kDeepestInMesh = 0.02f;
/// In metres. All but boxes find their contacts in time if a step takes them no farther.
static constexpr float kShortWay = 0.01f;

/// Returns how far the second shape comes towards the first in this step. Of two bodies, the upper one falls on the
/// lower, which something may bear.
static btVector3 GetApproach(const ShapePair& pair, const btVector3& gravity, float seconds) {
    const BulletActor &a = pair.a->actor, &b = pair.b->actor;
    const btVector3 up = pair.b->GetBounds().Center() - pair.a->GetBounds().Center();
    const bool falls = b.IsSimulated() && (!a.IsSimulated() || gravity.dot(up) < 0);
    const btVector3 velocity = b.GetSolverBody().getLinearVelocity() - a.GetSolverBody().getLinearVelocity();
    // What moves level lies on something. Then it doesn't fall, either.
    const bool isBorne = std::abs(velocity.dot(gravity)) < kLevel * velocity.length() * gravity.length();
    if (isBorne || !(falls ? b : a).UsesGravity()) return velocity * seconds;
    return (velocity + gravity * (falls ? seconds : -seconds)) * seconds;
}

/// Whether the shape has a face with this normal at the point. An edge's contact may have any normal.
static bool IsOnFace(const btVector3& point, const btVector3& normal, const BulletShape& shape,
                     const BulletShape& other) {
    constexpr float kSameFaceCosine = 0.98f;
    constexpr float kReach = 0.02f; // in metres
    const auto isFaceAt = [&](const btVector3& place) {
        return HasFaceAt(shape, place, normal, kReach, kSameFaceCosine);
    };
    const auto alongFace = [&](const btVector3& way) { return way - normal * normal.dot(way); };
    if (isFaceAt(point)) return true;
    // What is round touches at one point, which a rounding error may put between two tiles. So the face is also looked
    // for a little towards its shape's middle.
    if (!other.GetCollisionShape().isPolyhedral() &&
        isFaceAt(point + LimitLength(alongFace(shape.GetBounds().Center() - point), kDistanceError)))
        return true;
    // Corners may lie just beyond the face, as those of a crate below a wall that stands on the same floor. So it is
    // also looked for towards the other shape's middle.
    const btVector3 inwards = alongFace(other.GetBounds().Center() - point);
    return inwards.length() > kReach && isFaceAt(point + inwards.normalized() * kReach);
}

/// Whether a contact that a straight step would bring counts. Of what stands still, only faces do: the edges of a road
/// that goes up would stop a car, whose wheels lift its nose in the same step.
static bool Counts(const ShapePair& pair, const btManifoldPoint& point) {
    const btVector3& normal = point.m_normalWorldOnB;
    if (point.getDistance() < -kDistanceError) return false; // it is beside the shape
    if (!pair.a->actor.IsSimulated()) return IsOnFace(point.m_positionWorldOnA, -normal, *pair.a, *pair.b);
    return pair.b->actor.IsSimulated() || IsOnFace(point.m_positionWorldOnB, normal, *pair.b, *pair.a);
}

/// Finds the contacts that there will be once the second shape has gone this way. Given a normal, only the triangles
/// that face about that way count.
static void FindPointsAhead(ShapePair& pair, NarrowPhase& narrowPhase, const btVector3& way, float seconds,
                            const btVector3* surface = nullptr) {
    pair.b->WhileShifted(way, [&] { narrowPhase.UpdatePoints(pair, seconds, surface); });
    if (pair.GetPointCount() == 0) return;
    pair.RefreshPoints(way.length());
    for (int i = pair.GetPointCount(); i-- > 0;)
        if (!Counts(pair, pair.manifold->getContactPoint(i))) pair.manifold->removeContactPoint(i);
}

/// Finds the contacts of what goes this way and is about to land. Bullet finds them only once the two shapes touch: a
/// crate or a ball would sink in as far as a step takes it, and walls of bricks that are a hair apart would collapse.
static void FindComingPoints(ShapePair& pair, NarrowPhase& narrowPhase, btVector3 way, float seconds) {
    const float length = way.length();
    if (length < (pair.a->As<BoxGeometry>() ? kTinyLength : kShortWay)) return;
    btDbvtVolume bounds = pair.a->GetBounds();
    bounds.SignedExpand(-way);
    if (!Intersect(bounds, pair.b->GetBounds())) return;

    // From farther inside, the shortest way out may be the one through another side, or into the next triangle.
    const bool isMesh = pair.b->GetCollisionShape().isConcave();
    const float deepest = std::min(GetLeastHalfExtent(*pair.a), isMesh ? kDeepestInMesh : GetLeastHalfExtent(*pair.b));
    if (length > deepest) {
        Hit hit;
        const auto& convex = static_cast<const btConvexShape&>(pair.a->GetCollisionShape());
        if (!SweepConvex(convex, pair.a->GetTransform(), -way / length, length, *pair.b, hit)) return;
        way *= std::min(length, hit.distance + deepest / 2) / length;
    }
    FindPointsAhead(pair, narrowPhase, way, seconds);
}

/// Finds the contacts of what slides or rolls over a mesh towards a wall that is a part of the same mesh. Those on the
/// ground stay as far as the manifold has room: without them, a crate that slides along the wall would sink in.
static void FindComingWall(ShapePair& pair, NarrowPhase& narrowPhase, btVector3 way, float seconds) {
    btVector3 lift = ZeroVector(); // of the first shape, so that it doesn't catch on edges in the ground
    for (int i = 0; i < pair.GetPointCount(); ++i) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(i);
        const btVector3& up = point.m_normalWorldOnB;
        way -= up * std::max(up.dot(way), 0.0f);
        lift += up * std::max(kLift - point.getDistance() - up.dot(lift), 0.0f);
    }
    const float length = way.length();
    if (!(length >= kShortWay)) return;

    Hit hit;
    btTransform start = pair.a->GetTransform();
    start.setOrigin(start.getOrigin() + lift);
    const auto& convex = static_cast<const btConvexShape&>(pair.a->GetCollisionShape());
    if (!SweepConvex(convex, start, -way / length, length, *pair.b, hit)) return;
    const btVector3 wall = ToBullet(hit.normal);
    btManifoldPoint ground[MANIFOLD_CACHE_SIZE];
    const int groundCount = pair.GetPointCount();
    for (int i = 0; i < groundCount; ++i) {
        ground[i] = pair.manifold->getContactPoint(i);
        if (wall.dot(ground[i].m_normalWorldOnB) > CorrectedContacts::kSameSurfaceCosine) return;
    }

    way *= std::min(length, hit.distance + kDeepestInMesh / 2) / length;
    pair.DropPoints();
    FindPointsAhead(pair, narrowPhase, way - lift, seconds, &wall);
    for (int i = 0; i < groundCount && pair.GetPointCount() < MANIFOLD_CACHE_SIZE; ++i)
        pair.manifold->addManifoldPoint(ground[i]);
}

void FindComingContacts(ShapePair& pair, NarrowPhase& narrowPhase, const btVector3& gravity, float seconds) {
    const bool isApart = pair.GetPointCount() == 0;
    if (!isApart && pair.b->GetCollisionShape().isConvex()) return;
    const btVector3 way = GetApproach(pair, gravity, seconds);
    if (isApart)
        FindComingPoints(pair, narrowPhase, way, seconds);
    else
        FindComingWall(pair, narrowPhase, way, seconds);
}

} // namespace PhysicsKit
