#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Refusal.h"

namespace PhysicsKit {

static bool RequireRay(const Vec3& origin, const Vec3& direction, float maxDistance) {
    return Require(IsUsable(origin) && IsUsable(direction), "A ray's origin or direction is infinite or NaN.") &&
           Require(maxDistance > 0, "A ray's maximum distance must be greater than zero.");
}

template <class Visit> static void ForEachAlongRay(const BulletScene& scene, const RaySlabs& ray,
                                                   const float& maxDistance, const QueryFilter& filter, Visit visit) {
    auto filtered = [&](const BulletShape& shape) {
        if (shape.Passes(filter)) visit(shape);
    };
    scene.staticShapes.ForEachAlongRay(ray, maxDistance, filtered);
    if (!filter.staticOnly) scene.dynamicShapes.ForEachAlongRay(ray, maxDistance, filtered);
}

bool BulletScene::RaycastClosestShape(const Vec3& origin, const Vec3& direction, float maxDistance,
                                      const QueryFilter& filter, Hit& hit) const {
    if (!RequireRay(origin, direction, maxDistance)) return false;
    bool hasHit = false;
    RaySlabs ray(ToBullet(origin), ToBullet(direction));
    ForEachAlongRay(*this, ray, maxDistance, filter, [&](const BulletShape& shape) {
        if (shape.GetDesc().isHiddenFromRays || !shape.Raycast(origin, direction, maxDistance, hit)) return;
        hasHit = true;
        maxDistance = hit.distance;
    });
    return hasHit;
}

void BulletScene::RaycastAllShapes(const Vec3& origin, const Vec3& direction, float maxDistance,
                                   const QueryFilter& filter, RaycastReport& report) const {
    if (!RequireRay(origin, direction, maxDistance)) return;
    RaySlabs ray(ToBullet(origin), ToBullet(direction));
    ForEachAlongRay(*this, ray, maxDistance, filter, [&](const BulletShape& shape) {
        Hit hit;
        if (shape.GetDesc().isHiddenFromRays || !shape.Raycast(origin, direction, maxDistance, hit)) return;
        if (!report.OnHit(hit)) maxDistance = -1; // ends the search
    });
}

bool BulletScene::SweepClosestShape(const Capsule& capsule, const Vec3& direction, float maxDistance,
                                    const QueryFilter& filter, Hit& hit) const {
    bool isValid = IsUsable(capsule.to) && IsUsableSize(capsule.radius);
    if (!RequireRay(capsule.from, direction, maxDistance) || !Require(isValid, "A swept capsule is infinite or NaN."))
        return false;
    btVector3 half = (ToBullet(capsule.to) - ToBullet(capsule.from)) / 2;
    RaySlabs ray(ToBullet(capsule.from) + half, ToBullet(direction), half.absolute() + UniformVector(capsule.radius));
    bool hasHit = false;
    ForEachAlongRay(*this, ray, maxDistance, filter, [&](const BulletShape& shape) {
        if (shape.HasVanished() || !shape.Sweep(capsule, direction, maxDistance, hit)) return;
        hasHit = true;
        maxDistance = hit.distance;
    });
    return hasHit;
}

size_t BulletScene::OverlapBounds(const Bounds& bounds, const QueryFilter& filter, std::span<Shape*> found) const {
    btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(bounds.min), ToBullet(bounds.max));
    size_t count = 0;
    auto collect = [&](BulletShape& shape) {
        if (count < found.size() && shape.Passes(filter) && !shape.HasVanished() &&
            Intersect(shape.GetBounds(), volume))
            found[count++] = &shape;
    };
    staticShapes.ForEachInBounds(volume, collect);
    if (!filter.staticOnly) dynamicShapes.ForEachInBounds(volume, collect);
    return count;
}

} // namespace PhysicsKit
