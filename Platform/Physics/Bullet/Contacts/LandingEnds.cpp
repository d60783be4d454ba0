#include "Platform/Physics/Bullet/Contacts/LandingEnds.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Contacts/ManifoldPoints.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"

namespace PhysicsKit {

static bool HasEnds(const BulletShape& shape) {
    return shape.GetCollisionShape().isConvex() && !shape.As<SphereGeometry>() && !shape.IsRay();
}

static bool IsContact(const ShapePair& pair) { return pair.kind == PairKind::Contact && !pair.a->IsRay(); }

/// Returns the normal of what bears the shape, or zero if it touches nothing.
static btVector3 GetNormalOfSupport(const BulletShape& shape, const btVector3& gravity) {
    btVector3 up = ZeroVector();
    for (const ShapePair* pair : shape.pairs) {
        if (!IsContact(*pair)) continue;
        for (int i = 0; i < pair->GetPointCount(); ++i) {
            const btVector3& normal = pair->manifold->getContactPoint(i).m_normalWorldOnB;
            const btVector3 outwards = pair->a == &shape ? normal : -normal;
            if (up.isZero() || outwards.dot(gravity) < up.dot(gravity)) up = outwards;
        }
    }
    return up;
}

/// Returns how fast any corner of the shape can fall, at most.
static float GetMostFallSpeed(const BulletShape& shape, const btVector3& up) {
    const btDbvtVolume& bounds = shape.GetBounds();
    const float spin = shape.actor.GetSolverBody().getAngularVelocity().length();
    return spin * bounds.Extents().length() - up.dot(shape.actor.GetVelocityAt(bounds.Center()));
}

/// Returns how far a step may take a corner into the ground, in metres. From deeper inside, the shortest way out may be
/// the one through another side. What comes down less far gets no contacts before it lands, or each edge of a barrel
/// would stop it as it rolls.
static float GetHarmlessFall(const BulletShape& shape) { return GetLeastHalfExtent(shape); }

void LandingEnds::AddPoints(ShapePair& pair, const BulletShape& falling, const btVector3& up, float seconds) {
    constexpr float kWhip = 2; // an end that is stopped throws the other one down faster, by this factor at most
    constexpr float kSameSurfaceCosine = 0.98f;
    const bool isFirst = pair.a == &falling;
    const BulletShape& ground = isFirst ? *pair.b : *pair.a;
    const float margin = GetOuterMargin(falling), harmlessFall = GetHarmlessFall(falling);
    m_Points.clear();
    for (const btVector3& corner : m_Side.corners) {
        const btVector3 way = (falling.actor.GetVelocityAt(corner) - ground.actor.GetVelocityAt(corner)) * seconds;
        const float fall = -up.dot(way);
        Hit hit;
        if (fall < harmlessFall || !ground.Raycast(FromBullet(corner), FromBullet(-up), fall * kWhip + margin, hit))
            continue;
        const btVector3 normal = ToBullet(hit.normal), onGround = ToBullet(hit.point);
        if (normal.dot(up) < kSameSurfaceCosine) continue;
        const float distance = normal.dot(corner - onGround) - margin;
        m_Points.push_back(MakePoint(pair.a->GetTransform(), pair.b->GetTransform(), isFirst ? normal : -normal,
                                     isFirst ? onGround : onGround + normal * distance, distance));
    }
    if (m_Points.empty()) return;
    for (int i = 0; i < pair.GetPointCount(); ++i) m_Points.push_back(pair.manifold->getContactPoint(i));
    ReplacePoints(*pair.manifold, m_Points, pair.a->GetTransform().getBasis());
}

void LandingEnds::Find(const BulletShape& falling, const btVector3& gravity, float seconds) {
    // Corners of what a joint pulls at a wall don't get as far as their speed says.
    if (!HasEnds(falling) || !falling.actor.joints.empty()) return;
    const btVector3 up = GetNormalOfSupport(falling, gravity);
    if (up.isZero() || GetMostFallSpeed(falling, up) * seconds < GetHarmlessFall(falling)) return;
    m_Side.Find(falling, -up);
    for (ShapePair* pair : falling.pairs)
        if (IsContact(*pair)) AddPoints(*pair, falling, up, seconds);
}

} // namespace PhysicsKit
