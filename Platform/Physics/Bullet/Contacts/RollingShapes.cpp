#include "Platform/Physics/Bullet/Contacts/RollingShapes.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <algorithm>
#include <optional>

namespace PhysicsKit {

/// Returns the size of a capsule or a ball, which is one without a height. Nothing for other shapes.
static std::optional<CapsuleGeometry> GetRoundSize(const BulletShape& shape) {
    if (auto* sphere = shape.As<SphereGeometry>()) return CapsuleGeometry{sphere->radius, 0};
    if (auto* capsule = shape.As<CapsuleGeometry>()) return *capsule;
    return {};
}

void TurnPointsBack(ShapePair& pair) {
    const auto size = GetRoundSize(*pair.a);
    if (!size) return;
    for (int i = 0; i < pair.GetPointCount(); ++i) {
        btManifoldPoint& point = pair.manifold->getContactPoint(i);
        const btVector3 normal = point.m_normalWorldOnB * pair.a->GetTransform().getBasis();
        const float center =
            btClamped(point.m_localPointA.y() + size->radius * normal.y(), -size->height / 2, size->height / 2);
        point.m_localPointA = btVector3(0, center, 0) - size->radius * normal;
    }
}

void DropPassedEdges(ShapePair& pair, float seconds) {
    constexpr float kGrazingDepth = 0.0005f; // in metres
    const bool isFirst = GetRoundSize(*pair.a).has_value();
    const BulletShape &round = isFirst ? *pair.a : *pair.b, &ground = isFirst ? *pair.b : *pair.a;
    const auto size = GetRoundSize(round);
    if (!size || ground.actor.IsDynamic()) return;

    btVector3 lift = ZeroVector(); // out of the ground, into which what lies there sinks a little
    for (int i = 0; i < pair.GetPointCount(); ++i) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(i);
        const btVector3 up = isFirst ? point.m_normalWorldOnB : -point.m_normalWorldOnB;
        lift += up * std::max(-point.getDistance() - up.dot(lift), 0.0f);
    }
    const btVector3 way = round.actor.GetSolverBody().getLinearVelocity() * (2 * seconds);
    const btVector3 half = round.GetTransform().getBasis().getColumn(1) * (size->height / 2);
    const btVector3 center = round.GetTransform().getOrigin() + lift;
    const Capsule capsule{FromBullet(center - half), FromBullet(center + half),
                          std::max(size->radius - kGrazingDepth, 0.0f)};
    for (int i = pair.GetPointCount(); i-- > 0;) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(i);
        const float approach = (isFirst ? -way : way).dot(point.m_normalWorldOnB);
        if (point.getDistance() <= 0 || point.getDistance() + kGrazingDepth > approach) continue;
        Hit hit;
        if (!ground.Sweep(capsule, FromBullet(way.normalized()), way.length(), hit))
            pair.manifold->removeContactPoint(i);
    }
}

} // namespace PhysicsKit
