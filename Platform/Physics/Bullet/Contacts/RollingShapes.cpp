#include "Platform/Physics/Bullet/Contacts/RollingShapes.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <cmath>

namespace PhysicsKit {

static constexpr float kMostTurnedHeight = 0.2f; // of the radius: rolling lifts points less in one step
static constexpr float kOnSide = 0.001f;         // m: what is farther from a box's side isn't on it
static constexpr float kSideNormal = 0.9999f;    // cosine of the largest angle between a side's normal and a contact's

/// Moves a contact point on a side of a box to what lies on it there now, unless that has left the side.
static void FollowOnBox(btManifoldPoint& point, const ShapePair& pair) {
    auto* box = pair.b->As<BoxGeometry>();
    if (!box) return;
    const btTransform& pose = pair.b->GetTransform();
    const btVector3 normal = point.m_normalWorldOnB * pose.getBasis();
    const int axis = normal.absolute().maxAxis();
    if (std::abs(normal[axis]) < kSideNormal) return;
    btVector3 place = pose.invXform(pair.a->GetTransform() * point.m_localPointA);
    place[axis] = point.m_localPointB[axis];
    const btVector3 beyond = place.absolute() - ToBullet(box->halfExtents);
    if (std::abs(beyond[axis]) < kOnSide && beyond[beyond.maxAxis()] < kOnSide) point.m_localPointB = place;
}

void TurnPointsBack(ShapePair& pair) {
    auto* sphere = pair.a->As<SphereGeometry>();
    auto* capsule = pair.a->As<CapsuleGeometry>();
    if (!sphere && !capsule) return;
    const float radius = sphere ? sphere->radius : capsule->radius;
    const float halfHeight = sphere ? 0 : capsule->height / 2;
    for (int i = 0; i < pair.GetPointCount(); ++i) {
        btManifoldPoint& point = pair.manifold->getContactPoint(i);
        const btVector3 normal = point.m_normalWorldOnB * pair.a->GetTransform().getBasis();
        const float center = btClamped(point.m_localPointA.y() + radius * normal.y(), -halfHeight, halfHeight);
        const btVector3 lowest = btVector3(0, center, 0) - radius * normal;
        // A point that was far from the lowest has a wrong normal, and would be taken for a deep overlap there.
        if (normal.dot(point.m_localPointA - lowest) > kMostTurnedHeight * radius) continue;
        point.m_localPointA = lowest;
        FollowOnBox(point, pair);
    }
}

} // namespace PhysicsKit
