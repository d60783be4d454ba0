#include "Platform/Physics/Scene.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"

static RaycastHitRecord MakeRecord(const PhysicsKit::Hit& hit) {
    return {FromKit(hit.point), FromKit(hit.normal), hit.faceID,
            hit.distance,       {hit.u, hit.v},      GetColliderOf(*hit.shape)};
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
    m_AllHits.clear();
    RaycastCollector collector(m_AllHits);
    if (const PhysicsKit::Scene* scene = GetPhysicsScene())
        scene->RaycastAllShapes(ToKit(ray.origin), ToKit(ray.direction), ToKitLimit(distance), {.groups = layerMask},
                                collector);
    return m_AllHits;
}
