#include "Runtime/Physics/PhysXRaycast.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Physics/Rigidbody.h"

static constexpr Vector3f kBoundsPadding{1e-5f, 1e-5f, 1e-5f};
static constexpr float kMinSegmentLength = 1e-6f;

namespace {
/// Rays for other modules, on any thread. There is no lock, since the kit's queries change nothing.
class PhysXRaycast final : public IRaycast, public Labeled<MemLabel::Physics> {
public:
    size_t BatchIntersect(std::span<const Segment> segments, SegmentHit* hits, uint32_t layerMask,
                          bool staticOnly) override;
    bool Raycast(const Ray& ray, uint32_t layerMask, RaycastInstanceHit& hit, float distance) override;
};
} // namespace

static RaycastInstanceHit MakeHit(const Vector3f& point, const Vector3f& normal, const Collider& collider) {
    const Rigidbody* body = collider.GetRigidbody();
    return {point, normal, collider.GetInstanceID(), body ? body->GetInstanceID() : collider.GetInstanceID()};
}

bool PhysXRaycast::Raycast(const Ray& ray, uint32_t layerMask, RaycastInstanceHit& hit, float distance) {
    RaycastHitRecord record;
    if (!GetPhysicsManager().Raycast(ray, record, layerMask, distance)) return false;
    hit = MakeHit(record.point, record.normal, *record.collider);
    return true;
}

static MinMaxAABB GetPaddedBounds(std::span<const IRaycast::Segment> segments) {
    MinMaxAABB bounds;
    for (const IRaycast::Segment& segment : segments) {
        bounds.Encapsulate(segment.start);
        bounds.Encapsulate(segment.end);
    }
    return {bounds.min - kBoundsPadding, bounds.max + kBoundsPadding};
}

size_t PhysXRaycast::BatchIntersect(std::span<const Segment> segments, SegmentHit* hits, uint32_t layerMask,
                                    bool staticOnly) {
    const PhysicsKit::Scene* scene = GetPhysicsScene();
    if (!scene || segments.empty()) return 0;
    const PhysicsKit::QueryFilter filter{.groups = layerMask, .staticOnly = staticOnly, .skipTriggers = true};
    PhysicsKit::Shape* anyShape;
    if (scene->OverlapBounds(ToKit(GetPaddedBounds(segments)), filter, {&anyShape, 1}) == 0) return 0;

    size_t count = 0;
    for (size_t i = 0; i < segments.size(); ++i) {
        const Vector3f move = segments[i].end - segments[i].start;
        const float length = Magnitude(move);
        if (!(length > kMinSegmentLength) || !std::isfinite(length)) continue;
        PhysicsKit::Hit hit;
        if (scene->RaycastClosestShape(ToKit(segments[i].start), ToKit(move / length), length, filter, hit))
            hits[count++] = {uint32_t(i), MakeHit(FromKit(hit.point), FromKit(hit.normal), *GetColliderOf(*hit.shape))};
    }
    return count;
}

void CreatePhysXRaycast() { SetIRaycast(new PhysXRaycast); }

void DestroyPhysXRaycast() {
    delete GetIRaycast();
    SetIRaycast(nullptr);
}
