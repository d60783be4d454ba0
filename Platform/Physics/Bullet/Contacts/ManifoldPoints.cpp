#include "Platform/Physics/Bullet/Contacts/ManifoldPoints.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <algorithm>

namespace PhysicsKit {

/// Points this close are one, in metres.
static constexpr float kSamePoint = 1e-3f;
/// A point that has moved farther on the first shape since the last step starts without impulses. In metres. If it
/// is too small, heaps of dice never come to rest; if too large, piles of coins don't.
static constexpr float kPlaceOfImpulse = 0.005f;

static btManifoldPoint MakePoint(const ShapePair& pair, const TouchingPoint& touching) {
    const btVector3 onA = touching.place + touching.normal * touching.distance;
    btManifoldPoint point(pair.a->GetTransform().invXform(onA), pair.b->GetTransform().invXform(touching.place),
                          touching.normal, touching.distance);
    point.m_positionWorldOnA = onA;
    point.m_positionWorldOnB = touching.place;
    point.m_index1 = touching.triangle;
    return point;
}

/// Moves the points that stay to the front, and returns their number.
static int ChoosePoints(std::vector<TouchingPoint>& points, const btMatrix3x3& axes) {
    // No two corners of a regular polygon are farthest in such an odd direction.
    const btVector3 oddDirection = axes * btVector3(0.31f, 0.55f, 0.78f);
    btVector3 normal(0, 0, 0);
    for (const TouchingPoint& point : points) normal += point.normal;
    btVector3 direction = normal.cross(oddDirection).normalized();
    int count = 0;
    for (auto next = points.begin(); next != points.end() && count < MANIFOLD_CACHE_SIZE; ++next, ++count) {
        auto getReach = [&](const TouchingPoint& point) { // of two corners above each other, the lower one counts
            return direction.dot(point.place) - point.distance;
        };
        std::iter_swap(next, std::ranges::max_element(next, points.end(), {}, getReach));
        auto isSame = [&](const TouchingPoint& point) {
            return point.place.distance2(next->place) < kSamePoint * kSamePoint;
        };
        points.erase(std::remove_if(next + 1, points.end(), isSame), points.end());
        direction = normal.cross(direction).normalized();
    }
    return count;
}

/// Gives a point the impulses of the one that was there, and removes that one.
static void TakeImpulses(btPersistentManifold& manifold, btManifoldPoint& point) {
    int nearest = -1;
    float shortestWay = kPlaceOfImpulse * kPlaceOfImpulse;
    for (int i = 0; i < manifold.getNumContacts(); ++i) {
        const float way = manifold.getContactPoint(i).m_localPointA.distance2(point.m_localPointA);
        if (way > shortestWay) continue;
        nearest = i;
        shortestWay = way;
    }
    if (nearest < 0) return;
    const btManifoldPoint& last = manifold.getContactPoint(nearest);
    point.m_appliedImpulse = last.m_appliedImpulse;
    point.m_appliedImpulseLateral1 = last.m_appliedImpulseLateral1;
    point.m_appliedImpulseLateral2 = last.m_appliedImpulseLateral2;
    manifold.removeContactPoint(nearest);
}

void ReplacePoints(btPersistentManifold& manifold, const ShapePair& pair, std::vector<TouchingPoint>& points) {
    btManifoldPoint chosen[MANIFOLD_CACHE_SIZE];
    const int count = ChoosePoints(points, pair.a->GetTransform().getBasis());
    for (int i = 0; i < count; ++i) {
        chosen[i] = MakePoint(pair, points[size_t(i)]);
        TakeImpulses(manifold, chosen[i]);
    }
    manifold.clearManifold();
    for (int i = 0; i < count; ++i) manifold.addManifoldPoint(chosen[i]);
}

void AddPoint(btPersistentManifold& manifold, const ShapePair& pair, const TouchingPoint& touching) {
    const btManifoldPoint point = MakePoint(pair, touching);
    const int same = manifold.getCacheEntry(point);
    if (same >= 0)
        manifold.replaceContactPoint(point, same);
    else
        manifold.addManifoldPoint(point);
}

} // namespace PhysicsKit
