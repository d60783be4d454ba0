#include "Platform/Physics/Bullet/Contacts/LandingEnds.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/Contacts/ManifoldPoints.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Solving/BulletJoint.h"
#include <algorithm>

namespace PhysicsKit {

static bool HasEnds(const BulletShape& shape) {
    return shape.GetCollisionShape().isConvex() && !shape.As<SphereGeometry>() && !shape.IsRay();
}

/// Returns the normal of what bears the shape, or zero if it touches nothing.
static btVector3 GetNormalOfSupport(const BulletShape& shape, const btVector3& gravity) {
    btVector3 up = ZeroVector();
    for (const ShapePair* pair : shape.pairs) {
        if (!pair->IsSolidContact()) continue;
        for (int i = 0; i < pair->GetPointCount(); ++i) {
            const btVector3& normal = pair->manifold->getContactPoint(i).m_normalWorldOnB;
            const btVector3 outwards = pair->a == &shape ? normal : -normal;
            if (up.isZero() || outwards.dot(gravity) < up.dot(gravity)) up = outwards;
        }
    }
    return up;
}

/// Corners of what a hand pulls at a wall don't get as far as their speed says.
static bool HangsOnHand(const BulletActor& actor) {
    return std::ranges::any_of(actor.joints, [](const BulletJoint* joint) { return joint->HasKinematicActor(); });
}

/// Whether a corner meets something else first. Behind the tile on which it lands, it can't strike the next one's side.
static bool IsHidden(const BulletShape& struck, const BulletShape& striking, const btVector3& start,
                     const btVector3& direction, float distance) {
    return std::ranges::any_of(striking.pairs, [&](const ShapePair* pair) {
        const BulletShape& other = pair->a == &striking ? *pair->b : *pair->a;
        Hit hit;
        return &other != &struck && pair->IsSolidContact() &&
               other.Raycast(FromBullet(start), FromBullet(direction), distance, hit);
    });
}

/// Returns how far the arc of a turn takes the end of an arm away from the straight line. By it, the corners of a wheel
/// stay on its circle, and so above the ground.
static btVector3 GetBend(const btVector3& arm, const btVector3& turn) {
    const float angle = turn.length();
    if (angle < SIMD_EPSILON) return ZeroVector();
    return arm.rotate(turn / angle, angle) - arm - turn.cross(arm);
}

/// Returns how deep a shape brings this end of an arm into the surface on which it rolls, at most: the difference
/// between the end's circle and the nearest side. It is small for a wheel, and large for a plank.
static float GetRollingDepth(const BulletShape& shape, const btVector3& arm, const btVector3& spin) {
    btVector3 half = GetHalfExtents(shape.GetCollisionShape());
    half[(spin * shape.GetTransform().getBasis()).absolute().maxAxis()] = SIMD_INFINITY; // that of the axle
    return spin.cross(arm).length() / spin.length() - half[half.minAxis()];
}

/// Returns how far a step may take a corner into a surface, in metres. From deeper inside, the shortest way out may be
/// the one through another side. What strikes less deep gets no contacts before, or each edge of a barrel would stop it
/// as it rolls.
static float GetHarmlessWay(const BulletShape& shape) {
    constexpr float kVisible = 0.05f; // on a joint. If it is too large, drawbridges are seen to dip into the bank
    const float half = GetLeastHalfExtent(shape);
    return shape.actor.joints.empty() ? half : std::min(half, kVisible);
}

void LandingEnds::AddPoints(ShapePair& pair, const BulletShape& striking, const BulletShape& swinging,
                            const btVector3& up, float seconds) {
    constexpr float kWhip = 2; // an end that is stopped throws the other one on faster, by this factor at most
    constexpr float kSameSurfaceCosine = 0.98f;
    constexpr float kLift = 0.02f; // in metres: what has sunk in a little would strike the sides of the next tiles
    const bool isFirst = pair.a == &striking;
    const BulletShape& struck = isFirst ? *pair.b : *pair.a;
    const float margin = GetOuterMargin(striking);
    const btRigidBody& body = swinging.actor.GetSolverBody();
    const btVector3 spin = body.getAngularVelocity() * (&striking == &swinging ? 1 : -1);
    const float harmlessWay = GetHarmlessWay(swinging);
    const bool hasEdges = !striking.As<CapsuleGeometry>(); // over which it can roll
    GetCorners(striking, m_Corners);
    m_Points.clear();
    for (const btVector3& corner : m_Corners) {
        const btVector3 way = (striking.actor.GetVelocityAt(corner) - struck.actor.GetVelocityAt(corner)) * seconds;
        const btVector3 arm = corner - body.getCenterOfMassPosition();
        const btVector3 swing = spin.cross(arm) * seconds; // the part of the way that the spin makes
        const float distance = way.length();
        if (distance < harmlessWay || std::max(swing.length(), -up.dot(way)) < harmlessWay) continue;

        const btVector3 start = corner + up * kLift, direction = way / distance;
        Hit hit;
        if (!struck.Raycast(FromBullet(start), FromBullet(direction), distance * kWhip + margin, hit)) continue;
        const btVector3 normal = ToBullet(hit.normal);
        // Bullet finds other contacts in time. With them, what slides would trip over the edges of tiles.
        const bool isSwung = -normal.dot(swing) >= harmlessWay, isOnSupport = normal.dot(up) >= kSameSurfaceCosine;
        if (-normal.dot(way) < harmlessWay || !(isSwung || isOnSupport)) continue;
        const btVector3 end = corner + way * kWhip + GetBend(arm, spin * (seconds * kWhip));
        const float depth = normal.dot(ToBullet(hit.point) - end) + margin;
        const bool rolls = isSwung && isOnSupport && GetRollingDepth(swinging, arm, spin) < harmlessWay;
        if (hasEdges && (rolls || depth < harmlessWay)) continue;
        if (IsHidden(struck, striking, start, direction, hit.distance)) continue;

        const float gap = normal.dot(corner - ToBullet(hit.point)) - margin;
        const btVector3 onStriking = corner - normal * margin, onStruck = onStriking - normal * gap;
        m_Points.push_back(MakePoint(pair.a->GetTransform(), pair.b->GetTransform(), isFirst ? normal : -normal,
                                     isFirst ? onStruck : onStriking, gap));
    }
    if (m_Points.empty()) return;
    for (int i = 0; i < pair.GetPointCount(); ++i) m_Points.push_back(pair.manifold->getContactPoint(i));
    ReplacePoints(*pair.manifold, m_Points, pair.a->GetTransform().getBasis());
}

void LandingEnds::Find(const BulletShape& shape, const btVector3& gravity, float seconds) {
    if (!HasEnds(shape) || HangsOnHand(shape.actor)) return;
    const btVector3 up = GetNormalOfSupport(shape, gravity);
    const btDbvtVolume& bounds = shape.GetBounds();
    const btRigidBody& body = shape.actor.GetSolverBody();
    const float arm = bounds.Extents().length() + bounds.Center().distance(body.getCenterOfMassPosition());
    const float fastestSwing = body.getAngularVelocity().length() * arm;
    if ((fastestSwing - std::min(up.dot(body.getLinearVelocity()), 0.0f)) * seconds < GetHarmlessWay(shape)) return;
    for (ShapePair* pair : shape.pairs) {
        if (!pair->IsSolidContact() || !pair->manifold) continue;
        const BulletShape& other = pair->a == &shape ? *pair->b : *pair->a;
        AddPoints(*pair, shape, shape, up, seconds);
        if (HasEnds(other)) AddPoints(*pair, other, shape, -up, seconds);
    }
}

} // namespace PhysicsKit
