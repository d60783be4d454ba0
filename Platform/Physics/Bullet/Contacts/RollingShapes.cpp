#include "Platform/Physics/Bullet/Contacts/RollingShapes.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"

namespace PhysicsKit {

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
        point.m_localPointA = btVector3(0, center, 0) - radius * normal;
    }
}

} // namespace PhysicsKit
