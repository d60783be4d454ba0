#include "Platform/Physics/Bullet/Contacts/ComingContacts.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/ConvexQueries.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <algorithm>

namespace PhysicsKit {

/// How far a shape may be in a mesh to find its contacts there, in metres. If it is too large, crates that slide over
/// tiles stop at their edges.
static constexpr float kDeepestInMesh = 0.02f;
/// What isn't a box finds its contacts in time if a step takes it no farther, in metres. If it is too small, heaps of
/// balls and capsules take a tenth more time.
static constexpr float kShortWay = 0.01f;

/// Returns how far the second shape comes towards the first in this step. Of two bodies, the upper one falls on the
/// lower, which something may bear.
static btVector3 GetApproach(const ShapePair& pair, const btVector3& gravity, float seconds) {
    const BulletActor &a = pair.a->actor, &b = pair.b->actor;
    const btVector3 up = pair.b->GetBounds().Center() - pair.a->GetBounds().Center();
    const bool falls = b.IsSimulated() && (!a.IsSimulated() || gravity.dot(up) < 0);
    const btVector3 velocity = b.GetSolverBody().getLinearVelocity() - a.GetSolverBody().getLinearVelocity();
    if (!(falls ? b : a).UsesGravity()) return velocity * seconds;
    return (velocity + gravity * (falls ? seconds : -seconds)) * seconds;
}

void FindComingContacts(ShapePair& pair, NarrowPhase& narrowPhase, const btVector3& gravity, float seconds) {
    if (pair.GetPointCount() > 0) return;
    btVector3 way = GetApproach(pair, gravity, seconds);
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
    pair.b->WhileShifted(way, [&] { narrowPhase.UpdatePoints(pair, seconds); });
    pair.RefreshPoints(way.length());
}

} // namespace PhysicsKit
