#include "Runtime/Physics/PhysXRaycast.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Physics/Rigidbody.h"

static constexpr size_t kMaxCandidates = 256; // beyond that, each ray searches the scene's trees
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

struct Candidate {
    const PhysicsKit::Shape* shape;
    MinMaxAABB bounds;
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

static bool Overlap(const MinMaxAABB& a, const MinMaxAABB& b) {
    return a.min.x <= b.max.x && b.min.x <= a.max.x && a.min.y <= b.max.y && b.min.y <= a.max.y && a.min.z <= b.max.z &&
           b.min.z <= a.max.z;
}

/// Without candidates, the whole scene is searched.
static bool FindNearestHit(const IRaycast::Segment& segment, const PhysicsKit::Scene& scene,
                           const PhysicsKit::QueryFilter& filter, std::span<const Candidate> candidates,
                           PhysicsKit::Hit& hit) {
    float length = Magnitude(segment.end - segment.start);
    if (!(length > kMinSegmentLength) || !std::isfinite(length)) return false;
    const PhysicsKit::Vec3 start = ToKit(segment.start), direction = ToKit((segment.end - segment.start) / length);
    if (candidates.empty()) return scene.RaycastClosestShape(start, direction, length, filter, hit);
    MinMaxAABB bounds = GetPaddedBounds({&segment, 1});
    for (const Candidate& candidate : candidates)
        if (Overlap(bounds, candidate.bounds) && candidate.shape->Raycast(start, direction, length, hit))
            length = hit.distance;
    return hit.shape;
}

size_t PhysXRaycast::BatchIntersect(std::span<const Segment> segments, SegmentHit* hits, uint32_t layerMask,
                                    bool staticOnly) {
    const PhysicsKit::Scene* scene = GetPhysicsScene();
    if (!scene || segments.empty()) return 0;
    PhysicsKit::Shape* shapes[kMaxCandidates];
    PhysicsKit::QueryFilter filter{.groups = layerMask, .staticOnly = staticOnly, .skipTriggers = true};
    size_t shapeCount = scene->OverlapBounds(ToKit(GetPaddedBounds(segments)), filter, shapes);
    if (shapeCount == 0) return 0;
    TempVector<Candidate> candidates;
    candidates.reserve(shapeCount);
    if (shapeCount < kMaxCandidates)
        for (const PhysicsKit::Shape* shape : std::span(shapes, shapeCount))
            candidates.push_back({shape, FromKit(shape->GetWorldBounds())});

    size_t count = 0;
    for (size_t i = 0; i < segments.size(); ++i) {
        PhysicsKit::Hit hit;
        if (FindNearestHit(segments[i], *scene, filter, candidates, hit))
            hits[count++] = {uint32_t(i), MakeHit(FromKit(hit.point), FromKit(hit.normal), *GetColliderOf(*hit.shape))};
    }
    return count;
}

void CreatePhysXRaycast() { SetIRaycast(new PhysXRaycast); }

void DestroyPhysXRaycast() {
    delete GetIRaycast();
    SetIRaycast(nullptr);
}
