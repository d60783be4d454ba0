#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Solver2D/Dynamics/World.h"

static constexpr float kInfinity = std::numeric_limits<float>::infinity();
static constexpr float kLengthOfInfiniteRay = 100000;
static constexpr float kShortestRaySquared = Solver2D::epsilon * Solver2D::epsilon;
static constexpr float kParallelToPlane = 0.000001f; // a ray whose z changes by less meets no collider's plane

static float GetDepth(const Collider2D* collider) { return collider->GetGameObject()->GetTransform()->GetPosition().z; }

/// A sort key for colliders of one depth: a finger means the one that is drawn in front.
static auto GetPlaceFromFront(const Collider2D* collider) {
    const auto* renderer = collider->GetGameObject()->FindComponent<Renderer>();
    const uint32_t key = renderer ? renderer->sortingKey : 0;
    const int handle = renderer ? renderer->GetSceneHandle() : Renderer::kNoSceneHandle;
    return std::tuple(-GetSortingKeyLayer(key), -GetSortingKeyOrder(key), -handle);
}

/// The fixture's collider, or null if the filter or the settings exclude it.
static Collider2D* Accept(const Solver2D::Fixture& fixture, const QueryFilter2D& filter) {
    auto* collider = static_cast<Collider2D*>(fixture.GetUserData());
    if (!collider || (fixture.IsSensor() && !GetPhysics2DSettings().m_RaycastsHitTriggers)) return nullptr;
    if (!(unsigned(filter.layerMask) >> (collider->GetGameObject()->GetLayer() & 31) & 1)) return nullptr;
    const auto [nearest, farthest] = std::minmax(filter.minDepth, filter.maxDepth);
    const float depth = GetDepth(collider);
    return depth >= nearest && depth <= farthest ? collider : nullptr;
}

namespace {
class OverlapPointQuery2D final : Solver2D::QueryCallback {
public:
    OverlapPointQuery2D(Vector2f point, const QueryFilter2D& filter, TempVector<Collider2D*>& colliders)
        : m_Point(point),
          m_Filter(filter),
          m_Colliders(colliders) {}

    int Run() {
        m_Colliders.clear();
        GetPhysics2DWorld().QueryAABB(*this, {m_Point, m_Point});
        std::ranges::sort(m_Colliders, {}, [](const Collider2D* collider) {
            return std::pair(GetDepth(collider), GetPlaceFromFront(collider));
        });
        return int(m_Colliders.size());
    }

private:
    bool ReportFixture(Solver2D::Fixture& fixture) override {
        Collider2D* collider = Accept(fixture, m_Filter);
        if (collider && fixture.TestPoint(m_Point) && !std::ranges::count(m_Colliders, collider))
            m_Colliders.push_back(collider);
        return true;
    }

    Vector2f m_Point;
    const QueryFilter2D& m_Filter;
    TempVector<Collider2D*>& m_Colliders;
};

class Raycast2DQuery final : Solver2D::RayCastCallback {
public:
    Raycast2DQuery(Vector2f start, Vector2f end, const QueryFilter2D& filter, Physics2DManager::Hits& hits)
        : m_Start(start),
          m_End(end),
          m_Filter(filter),
          m_Hits(hits) {}

    int Run(bool startInColliders) {
        m_Hits.clear();
        if (!Solver2D::IsFiniteVector(m_End - m_Start)) return 0;
        const bool hasLength = SqrMagnitude(m_End - m_Start) > kShortestRaySquared;
        if (startInColliders) AddCollidersAtStart(hasLength ? Normalize(m_Start - m_End) : Vector2f());
        const size_t countAtStart = m_Hits.size(); // these stay first, sorted by depth
        if (hasLength) GetPhysics2DWorld().RayCast(*this, m_Start, m_End);
        std::ranges::sort(m_Hits.begin() + countAtStart, m_Hits.end(), {}, &RaycastHit2D::m_Fraction);
        return int(m_Hits.size());
    }

private:
    void AddCollidersAtStart(Vector2f normal) {
        TempVector<Collider2D*> colliders;
        OverlapPointQuery2D(m_Start, m_Filter, colliders).Run();
        for (Collider2D* collider : colliders)
            m_Hits.push_back({.m_Centroid = m_Start, .m_Point = m_Start, .m_Normal = normal, .m_Collider = collider});
    }

    float ReportFixture(Solver2D::Fixture& fixture, Vector2f point, Vector2f normal, float fraction) override {
        Collider2D* collider = Accept(fixture, m_Filter);
        if (!collider) return kIgnore;
        const RaycastHit2D hit{.m_Centroid = point,
                               .m_Point = point,
                               .m_Normal = normal,
                               .m_Distance = fraction > 0 ? Magnitude(point - m_Start) : 0,
                               .m_Fraction = fraction,
                               .m_Collider = collider};
        const auto known = std::ranges::find(m_Hits, collider, &RaycastHit2D::m_Collider);
        if (known == m_Hits.end())
            m_Hits.push_back(hit);
        else if (fraction < known->m_Fraction)
            *known = hit;
        return kGoOn;
    }

    Vector2f m_Start, m_End;
    const QueryFilter2D& m_Filter;
    Physics2DManager::Hits& m_Hits;
};
} // namespace

static int CopyFirst(const Physics2DManager::Hits& all, std::span<RaycastHit2D> first) {
    const size_t count = std::min(all.size(), first.size());
    std::copy_n(all.begin(), count, first.begin());
    return int(count);
}

int Physics2DManager::RaycastSegment(Vector2f start, Vector2f end, const QueryFilter2D& filter, Hits& hits) const {
    return Raycast2DQuery(start, end, filter, hits).Run(GetPhysics2DSettings().m_RaycastsStartInColliders);
}

int Physics2DManager::RaycastAll(Vector2f origin, Vector2f direction, float distance, const QueryFilter2D& filter,
                                 Hits& hits) const {
    direction = Solver2D::Normalized(direction);
    const bool hasEnd = std::isfinite(Magnitude(direction * distance));
    const int count =
        RaycastSegment(origin, origin + direction * (hasEnd ? distance : kLengthOfInfiniteRay), filter, hits);
    if (distance == kInfinity)
        for (RaycastHit2D& hit : hits) hit.m_Fraction *= kLengthOfInfiniteRay;
    return count;
}

int Physics2DManager::Raycast(Vector2f origin, Vector2f direction, float distance, const QueryFilter2D& filter,
                              std::span<RaycastHit2D> hits) const {
    Hits all;
    if (!hits.empty()) RaycastAll(origin, direction, distance, filter, all);
    return CopyFirst(all, hits);
}

int Physics2DManager::GetRayIntersection(const Ray& ray, float distance, int layerMask, Hits& hits) const {
    hits.clear();
    const Ray unit{ray.origin, Normalize(ray.direction)};
    const Vector3f start = unit.origin;
    const Vector3f end = unit.GetPoint(distance == kInfinity ? kLengthOfInfiniteRay : distance);
    if (!(std::abs(end.z - start.z) >= kParallelToPlane && std::abs(unit.direction.z) >= kParallelToPlane)) return 0;

    // Candidates are hit by the ray's projection onto the plane, which is a single point for a ray along z.
    Hits candidates;
    const QueryFilter2D filter{layerMask, start.z, end.z};
    Raycast2DQuery({start.x, start.y}, {end.x, end.y}, filter, candidates).Run(true);
    for (RaycastHit2D hit : candidates) {
        const float along = (GetDepth(hit.m_Collider) - start.z) / unit.direction.z;
        const Vector3f point = unit.GetPoint(along);
        if (!(along > 0) || !hit.m_Collider->OverlapPoint({point.x, point.y})) continue;
        hit.m_Point = {point.x, point.y};
        hit.m_Distance = hit.m_Fraction = distance == kInfinity ? along : along / distance;
        hits.push_back(hit);
    }
    std::ranges::sort(
        hits, {}, [](const RaycastHit2D& hit) { return std::pair(hit.m_Fraction, GetPlaceFromFront(hit.m_Collider)); });
    return int(hits.size());
}

int Physics2DManager::GetRayIntersectionNonAlloc(const Ray& ray, float distance, int layerMask,
                                                 std::span<RaycastHit2D> hits) const {
    Hits all;
    if (!hits.empty()) GetRayIntersection(ray, distance, layerMask, all);
    return CopyFirst(all, hits);
}

int Physics2DManager::OverlapPointAll(Vector2f point, const QueryFilter2D& filter,
                                      TempVector<Collider2D*>& colliders) const {
    return OverlapPointQuery2D(point, filter, colliders).Run();
}

Collider2D* Physics2DManager::OverlapPoint(Vector2f point, const QueryFilter2D& filter) const {
    TempVector<Collider2D*> colliders;
    return OverlapPointAll(point, filter, colliders) ? colliders.front() : nullptr;
}
