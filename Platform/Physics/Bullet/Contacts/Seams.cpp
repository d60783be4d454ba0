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
    const BulletShape& ground;
    btVector3 place;  // on the ground
    btVector3 normal; // out of the ground
    float distance;   // in metres, negative for what has sunk in

    GroundContact(const ShapePair& pair, const BulletShape& sliding, int index)
        : ground(pair.a == &sliding ? *pair.b : *pair.a) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(index);
        place = pair.a == &sliding ? point.m_positionWorldOnB : point.m_positionWorldOnA;
        normal = pair.a == &sliding ? point.m_normalWorldOnB : -point.m_normalWorldOnB;
        distance = point.getDistance();
    }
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
        return HasFaceAt(floor, place, normal, kReach, kSameDirection);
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
/// lead uphill from there, as the pieces of a track do. Below what doesn't roll, pieces that move have to go on nearly
/// level: planks would sink into the corners of a drum that turns.
static bool IsEdgeInFloor(const GroundContact& contact, const btVector3& up, float height, const BulletShape& sliding) {
    constexpr float kLift = 0.01f, kReach = 0.015f; // in metres
    if (up.dot(contact.place) >= height) return false;
    const btVector3 above = contact.place + up * (height + kLift - up.dot(contact.place));
    btVector3 out = contact.normal - up * up.dot(contact.normal); // along the floor
    out.safeNormalize();
    const BulletShape& ground = contact.ground;
    const bool mayLeadUphill = !ground.actor.IsDynamic() || !sliding.GetCollisionShape().isPolyhedral();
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

/// Returns the normal of a floor's side where it has a contact. The contact's own is that of the crate that lies there
/// and rocks a little, or against which a script has just tilted the floor.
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

/// Whether the plane of a floor on which the shape already lies separates it from the other ground, too. Then both
/// grounds are parts of one surface, such as a floor of tiles, and the edge between them must neither stop nor lift
/// what slides over it.
static bool IsSeamWith(const GroundContact& onFloor, const GroundContact& contact, const BulletShape& sliding) {
    if (onFloor.normal.dot(contact.normal) > kSameDirection) return false;
    const BulletShape &floor = onFloor.ground, &ground = contact.ground;
    const btVector3 up = GetNormalOfSide(floor, onFloor.normal);
    const float height = up.dot(onFloor.place);
    if (GetReach(sliding, -up) >= kSeamHeight - height - onFloor.distance) return false;
    // The margin around a hull that adjoins a box is no step.
    const float top = height + (kSeamHeight + std::max(GetHullMargin(ground) - GetHullMargin(floor), 0.0f));
    const bool isOneThing = HoldTogether(ground.actor, floor.actor);
    if (GetReach(ground, up) >= top && !(isOneThing && IsEdgeInFloor(contact, up, top, sliding))) return false;
    return (isOneThing && IsNextEdge(contact, onFloor, up)) || IsOnSide(floor, onFloor.place, up);
}

static bool IsSeam(const ShapePair& pair, int index, const BulletShape& sliding) {
    if (!sliding.actor.IsSimulated() || sliding.pairs.size() > kMostSeamNeighbours) return false;
    const GroundContact contact(pair, sliding, index);
    for (const ShapePair* other : sliding.pairs) {
        if (other == &pair || !other->IsSolidContact()) continue;
        for (int i = 0; i < other->GetPointCount(); ++i)
            if (IsSeamWith({*other, sliding, i}, contact, sliding)) return true;
    }
    return false;
}

bool DropSeams(ShapePair& pair) {
    const int count = pair.GetPointCount();
    for (int i = count; i-- > 0;) {
        if (pair.manifold->getContactPoint(i).m_appliedImpulse > 0) continue; // a seam never bears a load
        if (IsSeam(pair, i, *pair.a) || IsSeam(pair, i, *pair.b)) pair.manifold->removeContactPoint(i);
    }
    return pair.GetPointCount() < count;
}

} // namespace PhysicsKit
