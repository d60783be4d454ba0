#include "Platform/Physics/Bullet/Contacts/Seams.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"

namespace PhysicsKit {

static constexpr float kSeamHeight = 0.001f;     // m: the tiles of one floor may differ in height by this
static constexpr float kSameDirection = 0.9999f; // cosine of the largest angle between normals of one surface

/// A contact as what slides there sees it.
struct GroundContact {
    const BulletShape& ground;
    btVector3 normal; // out of the ground
    btVector3 place;  // on the ground
    float distance;   // in metres, negative for what has sunk in

    GroundContact(const ShapePair& pair, const BulletShape& sliding, int index)
        : ground(pair.a == &sliding ? *pair.b : *pair.a) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(index);
        normal = pair.a == &sliding ? point.m_normalWorldOnB : -point.m_normalWorldOnB;
        place = pair.a == &sliding ? point.m_positionWorldOnB : point.m_positionWorldOnA;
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
    const btVector3 inwards = floor.GetBounds().Center() - point;
    const btVector3 place = point + LimitLength(inwards - normal * normal.dot(inwards), kRounding);
    Hit hit;
    return floor.Raycast(FromBullet(place + normal * kReach), FromBullet(-normal), 2 * kReach, hit) &&
           ToBullet(hit.normal).dot(normal) > kSameDirection;
}

/// Whether this ground is touched at an edge in a floor of this height, and doesn't go on above it as a wall. It may
/// lead uphill from there, as the pieces of a track do.
static bool IsEdgeInFloor(const GroundContact& contact, const btVector3& up, float height) {
    constexpr float kLift = 0.01f, kReach = 0.015f; // in metres
    if (up.dot(contact.place) >= height) return false;
    const btVector3 above = contact.place + up * (height + kLift - up.dot(contact.place));
    btVector3 out = contact.normal - up * up.dot(contact.normal); // along the floor
    out.safeNormalize();
    Hit hit;
    return !contact.ground.Raycast(FromBullet(above + out * kReach), FromBullet(-out), 2 * kReach, hit);
}

/// Whether the plane of a floor on which the shape already lies separates it from the other ground, too. Then both
/// grounds are parts of one surface, such as a floor of tiles, and the edge between them must neither stop nor lift
/// what slides over it.
static bool IsSeamWith(const GroundContact& onFloor, const GroundContact& contact, const BulletShape& sliding) {
    if (onFloor.normal.dot(contact.normal) > kSameDirection) return false;
    const BulletShape &floor = onFloor.ground, &ground = contact.ground;
    const btVector3& up = onFloor.normal;
    const float height = up.dot(onFloor.place), top = height + kSeamHeight;
    if (GetReach(sliding, -up) >= kSeamHeight - height - onFloor.distance) return false;
    const bool standStill = !floor.actor.IsDynamic() && !ground.actor.IsDynamic();
    const bool isBelow = GetReach(ground, up) < top || (standStill && IsEdgeInFloor(contact, up, top));
    return isBelow && IsOnSide(floor, onFloor.place, up);
}

/// What forces move has no seams. A pile would take time to look for them, and find none.
static bool IsSeam(const ShapePair& pair, int index, const BulletShape& sliding) {
    const GroundContact contact(pair, sliding, index);
    if (!sliding.actor.IsSimulated() || contact.ground.actor.IsSimulated()) return false;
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
