#include "Platform/Physics/Bullet/Contacts/Seams.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Solving/BulletJoint.h"
#include <algorithm>

namespace PhysicsKit {

static constexpr float kSeamHeight = 0.001f;     // m: the tiles of one floor may differ in height by this
static constexpr float kSameDirection = 0.9999f; // cosine of the largest angle between normals of one surface
/// What has more neighbours is a floor itself, not something that slides over one. Looking for seams below a deck would
/// take time with the square of what lies on it.
static constexpr size_t kMostSeamNeighbours = 100;

/// A contact as what slides there sees it.
struct GroundContact {
    btVector3 place;  // on the ground
    btVector3 normal; // out of the ground
    float distance;   // in metres, negative for what has sunk in

    GroundContact(const btManifoldPoint& point, bool isGroundFirst)
        : place(isGroundFirst ? point.m_positionWorldOnA : point.m_positionWorldOnB),
          normal(isGroundFirst ? -point.m_normalWorldOnB : point.m_normalWorldOnB),
          distance(point.getDistance()) {}
};

/// Returns how far a shape reaches in a unit direction, from the origin.
static float GetReach(const BulletShape& shape, const btVector3& direction) {
    const btTransform& pose = shape.GetTransform();
    if (shape.GetCollisionShape().isConvex()) {
        auto& convex = static_cast<const btConvexShape&>(shape.GetCollisionShape());
        return direction.dot(pose * convex.localGetSupportingVertex(direction * pose.getBasis()));
    }
    return direction.dot(shape.GetBounds().Center()) + direction.absolute().dot(shape.GetBounds().Extents());
}

/// Whether a floor has a side with this normal where it is touched. What hangs over the edge of a stair lies aslant,
/// and the next stair bears it although it is below that plane.
static bool IsOnSide(const BulletShape& floor, const btVector3& point, const btVector3& normal) {
    constexpr float kReach = 0.01f, kRounding = 1e-4f; // in metres
    const auto isSideAt = [&](const btVector3& place) {
        Hit hit;
        return floor.Raycast(FromBullet(place + normal * kReach), FromBullet(-normal), 2 * kReach, hit) &&
               ToBullet(hit.normal).dot(normal) > kSameDirection;
    };
    const btVector3 inwards = floor.GetBounds().Center() - point;
    return isSideAt(point) || isSideAt(point + LimitLength(inwards - normal * normal.dot(inwards), kRounding));
}

static bool IsNearlyLevelBelow(const btVector3& place, const BulletShape& ground, const btVector3& up) {
    constexpr float kReach = 0.03f; // in metres
    constexpr float kLevelCosine = 0.98f;
    Hit hit;
    return ground.Raycast(FromBullet(place), FromBullet(-up), kReach, hit) &&
           ToBullet(hit.normal).dot(up) > kLevelCosine;
}

/// Whether this ground is touched at an edge in a floor of this height, and doesn't go on above it as a wall. It may
/// lead uphill from there, as the pieces of a track do. Pieces that move have to go on nearly level: planks would sink
/// into the corners of a drum that turns.
static bool IsEdgeInFloor(const BulletShape& ground, const GroundContact& contact, const btVector3& up, float height,
                          bool mayLeadUphill) {
    constexpr float kLift = 0.01f, kReach = 0.015f; // in metres
    if (up.dot(contact.place) >= height) return false;
    const btVector3 above = contact.place + up * (height + kLift - up.dot(contact.place));
    btVector3 out = contact.normal - up * up.dot(contact.normal); // along the floor
    out.safeNormalize();
    if (!mayLeadUphill && !IsNearlyLevelBelow(above - out * kReach, ground, up)) return false;
    Hit hit;
    return !ground.Raycast(FromBullet(above + out * kReach), FromBullet(-out), 2 * kReach, hit);
}

/// Whether two grounds are parts of one thing, as the boards of a ship or the planks of a hanging bridge. Crates in a
/// heap aren't.
static bool HoldTogether(const BulletActor& a, const BulletActor& b) {
    if (&a == &b || (!a.IsSimulated() && !b.IsSimulated())) return true;
    return std::ranges::any_of(a.joints, [&](const BulletJoint* joint) {
        return joint->GetDesc().actors[0] == &b || joint->GetDesc().actors[1] == &b;
    });
}

/// Whether this ground lies below a plane of this height, so that nothing slides into it there.
static bool LiesBelow(const BulletShape& ground, const btVector3& up, float height) {
    return up.dot(ground.GetBounds().Center()) <= height && GetReach(ground, up) < height;
}

/// Returns the normal of a floor's side where it has a contact. The contact's own may be that of the crate that lies
/// there, against which a script has just tilted the floor.
static btVector3 GetNormalOfSide(const BulletShape& floor, const btVector3& normal) {
    constexpr float kMostTilt = 0.999f; // cosine
    const btMatrix3x3& axes = floor.GetTransform().getBasis();
    for (const btVector3& side : GetFaceNormals(floor))
        if (normal.dot(axes * side) > kMostTilt) return axes * side;
    return normal;
}

/// Whether what lies on an edge instead of a side, as a ball on two rails or a sledge in a halfpipe, touches the piece
/// that comes next there. The one that bears it is below it, and the shape has sunk in farthest there.
static bool IsNextEdge(const GroundContact& contact, const GroundContact& onFloor, const btVector3& up) {
    constexpr float kBearingCosine = 0.8f; // what is touched more from the side bears nothing
    if (up.dot(contact.normal) < kBearingCosine) return true;
    return contact.distance > onFloor.distance && up.dot(contact.place - onFloor.place) > -kSeamHeight;
}

static float GetHullMargin(const BulletShape& shape) {
    return shape.As<MeshGeometry>() && shape.GetCollisionShape().isConvex() ? GetOuterMargin(shape) : 0;
}

/// Whether a plane on which the shape already lies separates it from this ground, too. Then both grounds are parts of
/// one surface, such as a floor of tiles, and the edge between them must neither stop nor lift what slides over it.
static bool IsSeam(const BulletShape& sliding, const BulletShape& ground, const GroundContact& contact) {
    if (sliding.pairs.size() > kMostSeamNeighbours) return false;
    const bool rolls = !sliding.GetCollisionShape().isPolyhedral();
    for (const ShapePair* pair : sliding.pairs) {
        const bool isFloorFirst = pair->b == &sliding;
        const BulletShape& floor = isFloorFirst ? *pair->a : *pair->b;
        if (&floor == &ground || pair->kind != PairKind::Contact || pair->a->IsRay()) continue;
        const bool isOneThing = HoldTogether(ground.actor, floor.actor);
        const bool mayLeadUphill = rolls || (!ground.actor.IsDynamic() && !floor.actor.IsSimulated());
        // The margin around a hull that adjoins a box is no step.
        const float seamHeight = kSeamHeight + std::max(GetHullMargin(ground) - GetHullMargin(floor), 0.0f);
        for (int i = 0; i < pair->GetPointCount(); ++i) {
            const GroundContact onFloor(pair->manifold->getContactPoint(i), isFloorFirst);
            if (onFloor.normal.dot(contact.normal) > kSameDirection) continue;
            const btVector3 up = GetNormalOfSide(floor, onFloor.normal);
            const float height = up.dot(onFloor.place);
            if (GetReach(sliding, -up) >= kSeamHeight - height - onFloor.distance) continue;
            const float top = height + seamHeight;
            if (!LiesBelow(ground, up, top) && !(isOneThing && IsEdgeInFloor(ground, contact, up, top, mayLeadUphill)))
                continue;
            if ((isOneThing && IsNextEdge(contact, onFloor, up)) || IsOnSide(floor, onFloor.place, up)) return true;
        }
    }
    return false;
}

bool DropSeams(ShapePair& pair) {
    const int count = pair.GetPointCount();
    for (int i = count; i-- > 0;) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(i);
        if (point.m_appliedImpulse > 0) continue; // only new contacts can be seams, which never bear a load
        if ((pair.a->actor.IsSimulated() && IsSeam(*pair.a, *pair.b, {point, false})) ||
            (pair.b->actor.IsSimulated() && IsSeam(*pair.b, *pair.a, {point, true})))
            pair.manifold->removeContactPoint(i);
    }
    return pair.GetPointCount() < count;
}

} // namespace PhysicsKit
