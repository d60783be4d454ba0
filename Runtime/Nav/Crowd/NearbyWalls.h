#pragma once
#include "Runtime/Nav/Query/NavMeshQuery.h"
#include <cfloat>

namespace Nav {

/// The wall segments nearest to a point, kept until the agent has moved away from it.
struct NearbyWalls {
    struct Segment {
        Vector3f p, q;
        float sqrDistance;
    };
    static constexpr Vector3f kNowhere{FLT_MAX, FLT_MAX, FLT_MAX};

    Vector3f center = kNowhere;
    FixedList<Segment, 8> segments; // the nearest first

    void reset() {
        center = kNowhere;
        segments.clear();
    }
    void refresh(PolyHandle polygon, const Vector3f& position, float range, NavMeshQuery& query,
                 const QueryFilter& filter);
    void addSegment(const Segment& segment);
};

} // namespace Nav
