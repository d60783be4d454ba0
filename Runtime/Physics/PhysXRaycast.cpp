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
    void StartAhead(std::span<Segment> segments, uint32_t layerMask, ColliderPoses& poses) override;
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

static bool Contains(const MinMaxAABB& box, const Vector3f& point) {
    return point.x >= box.min.x && point.x <= box.max.x && point.y >= box.min.y && point.y <= box.max.y &&
           point.z >= box.min.z && point.z <= box.max.z;
}

static Vector3f MoveWith(const Vector3f& point, const IRaycast::ColliderPose& from, const IRaycast::ColliderPose& to) {
    return to.position + RotateVector(to.rotation * Conjugate(from.rotation), point - from.position);
}

void PhysXRaycast::StartAhead(std::span<Segment> segments, uint32_t layerMask, ColliderPoses& poses) {
    constexpr size_t kMostColliders = 256;
    constexpr float kReach = 2; // metres. A body is known before it gets to the points, unless it is put there.
    const TempVector<ColliderPose> before(poses.begin(), poses.end());
    poses.clear();
    const PhysicsKit::Scene* scene = GetPhysicsScene();
    if (!scene || segments.empty()) return;
    const MinMaxAABB bounds = GetPaddedBounds(segments);
    constexpr Vector3f kPadding{kReach, kReach, kReach};
    const PhysicsKit::QueryFilter filter{.groups = layerMask, .dynamicOnly = true, .skipTriggers = true};
    PhysicsKit::Shape* shapes[kMostColliders];
    const size_t count = scene->OverlapBounds(ToKit({bounds.min - kPadding, bounds.max + kPadding}), filter, shapes);

    for (const PhysicsKit::Shape* shape : std::span(shapes, count)) {
        const PhysicsKit::Pose pose = shape->GetGlobalPose();
        const ColliderPose now = {GetColliderOf(*shape)->GetInstanceID(), FromKit(pose.position),
                                  FromKit(pose.rotation)};
        poses.push_back(now);
        const auto last = std::ranges::find(before, now.colliderID, &ColliderPose::colliderID);
        if (last == before.end() || (last->position == now.position && last->rotation == now.rotation)) continue;
        const Vector3f moveBack = last->position - now.position;
        if (Magnitude(moveBack) > kReach) continue;

        const MinMaxAABB box = FromKit(shape->GetWorldBounds());
        const MinMaxAABB swept = MinMaxAABB::Combine(box, {box.min + moveBack, box.max + moveBack});
        for (Segment& segment : segments) {
            if (!Contains(swept, segment.start)) continue;
            const Vector3f ahead = MoveWith(segment.start, *last, now), back = segment.start - ahead;
            const float length = Magnitude(back);
            PhysicsKit::Hit hit;
            if (length > kMinSegmentLength && shape->Raycast(ToKit(ahead), ToKit(back / length), length, hit))
                segment.start = ahead;
        }
    }
}

void CreatePhysXRaycast() { SetIRaycast(new PhysXRaycast); }

void DestroyPhysXRaycast() {
    delete GetIRaycast();
    SetIRaycast(nullptr);
}
