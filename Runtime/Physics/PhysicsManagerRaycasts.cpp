#include "Platform/Physics/Scene.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include <cassert>

static RaycastHitRecord MakeRecord(const PhysicsKit::Hit& hit) {
    return {.point = FromKit(hit.point),
            .normal = FromKit(hit.normal),
            .faceID = hit.faceID,
            .distance = hit.distance,
            .uv = {hit.u, hit.v},
            .collider = GetColliderOf(*hit.shape)};
}

namespace {
struct RaycastCollector final : PhysicsKit::RaycastReport {
    Vector<RaycastHitRecord, MemLabel::Physics>& hits;

    explicit RaycastCollector(Vector<RaycastHitRecord, MemLabel::Physics>& results) : hits(results) {}
    bool OnHit(const PhysicsKit::Hit& hit) override {
        hits.push_back(MakeRecord(hit));
        return true;
    }
};
} // namespace

bool PhysicsManager::Raycast(const Ray& ray, RaycastHitRecord& hit, uint32_t layerMask, float distance) const {
    const PhysicsKit::Scene* scene = GetPhysicsScene();
    PhysicsKit::Hit found;
    if (!scene || !scene->RaycastClosestShape(ToKit(ray.origin), ToKit(ray.direction), ToKitLimit(distance),
                                              {.groups = layerMask}, found))
        return false;
    hit = MakeRecord(found);
    return true;
}

std::span<const RaycastHitRecord> PhysicsManager::RaycastAll(const Ray& ray, uint32_t layerMask, float distance) {
    assert(IsMainThread());
    m_AllHits.clear();
    RaycastCollector collector(m_AllHits);
    if (const PhysicsKit::Scene* scene = GetPhysicsScene())
        scene->RaycastAllShapes(ToKit(ray.origin), ToKit(ray.direction), ToKitLimit(distance), {.groups = layerMask},
                                collector);
    return m_AllHits;
}
