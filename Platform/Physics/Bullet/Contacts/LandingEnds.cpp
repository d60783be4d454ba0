#include "Platform/Physics/Bullet/Contacts/LandingEnds.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Contacts/ManifoldPoints.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"

namespace PhysicsKit {

/// In metres. Where a step takes a corner no farther, its contact is found in time.
static constexpr float kShortFall = 0.01f;

static bool IsSlow(const BulletShape& shape, float seconds) {
    const btRigidBody& body = shape.actor.GetSolverBody();
    const float arm = 2 * shape.GetBounds().Extents().length();
    return (body.getLinearVelocity().length() + body.getAngularVelocity().length() * arm) * seconds < kShortFall;
}

/// Returns the normal of what bears the shape, or zero if it touches nothing.
static btVector3 GetNormalOfSupport(const BulletShape& shape, const btVector3& gravity) {
    btVector3 up = ZeroVector();
    for (const ShapePair* pair : shape.pairs) {
        if (pair->kind != PairKind::Contact || pair->a->IsRay()) continue;
        for (int i = 0; i < pair->GetPointCount(); ++i) {
            const btVector3& normal = pair->manifold->getContactPoint(i).m_normalWorldOnB;
            const btVector3 outwards = pair->a == &shape ? normal : -normal;
            if (up.isZero() || outwards.dot(gravity) < up.dot(gravity)) up = outwards;
        }
    }
    return up;
}

void LandingEnds::FindPoints(const ShapePair& pair, const BulletShape& falling, const BulletShape& ground,
                             const btVector3& up, float seconds) {
    constexpr float kWhip = 2; // an end that is stopped throws the other one down faster, by this factor at most
    constexpr float kSameSurfaceCosine = 0.98f;
    const float margin = GetOuterMargin(falling);
    const bool isFirst = pair.a == &falling;
    m_Side.Find(falling, -up);
    m_Points.clear();
    for (const btVector3& corner : m_Side.corners) {
        const btVector3 way = (falling.actor.GetVelocityAt(corner) - ground.actor.GetVelocityAt(corner)) * seconds;
        const float fall = -up.dot(way);
        Hit hit;
        if (fall < kShortFall || !ground.Raycast(FromBullet(corner), FromBullet(-up), fall * kWhip + margin, hit))
            continue;
        const btVector3 normal = ToBullet(hit.normal), onGround = ToBullet(hit.point);
        if (normal.dot(up) < kSameSurfaceCosine || -normal.dot(way) < kShortFall) continue;
        const float distance = normal.dot(corner - onGround) - margin;
        m_Points.push_back(MakePoint(pair.a->GetTransform(), pair.b->GetTransform(), isFirst ? normal : -normal,
                                     isFirst ? onGround : onGround + normal * distance, distance));
    }
}

void LandingEnds::Find(ShapePair& pair, const btVector3& gravity, float seconds) {
    const btVector3 apart = pair.a->GetBounds().Center() - pair.b->GetBounds().Center();
    const bool isFirst = pair.a->actor.IsSimulated() && (!pair.b->actor.IsSimulated() || apart.dot(gravity) < 0);
    const BulletShape &falling = isFirst ? *pair.a : *pair.b, &ground = isFirst ? *pair.b : *pair.a;
    const bool hasEnds = falling.GetCollisionShape().isConvex() && !falling.As<SphereGeometry>();
    // Corners of what a joint pulls at a wall don't get as far as their speed says.
    if (!hasEnds || !falling.actor.joints.empty() || IsSlow(falling, seconds)) return;
    const btVector3 up = GetNormalOfSupport(falling, gravity);
    if (up.isZero()) return;
    FindPoints(pair, falling, ground, up, seconds);
    if (m_Points.empty()) return;
    for (int i = 0; i < pair.GetPointCount(); ++i) m_Points.push_back(pair.manifold->getContactPoint(i));
    ReplacePoints(*pair.manifold, m_Points, pair.a->GetTransform().getBasis());
}

} // namespace PhysicsKit
