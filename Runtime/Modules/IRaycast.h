#pragma once
#include "Runtime/Math/Geometry/Ray.h"
#include "Runtime/Objects/ClassRegistry.h"
#include <span>

struct RaycastInstanceHit {
    Vector3f point;
    Vector3f normal;
    InstanceID colliderInstanceID = 0;
    InstanceID bodyInstanceID = 0; // the collider's ID if it has no rigid body
};

/// Casts rays against the colliders of 3D physics, for particles and flares. Everything is in world space.
class IRaycast {
public:
    struct Segment {
        uint32_t particleIndex; // for the caller's use; not read here
        Vector3f start;
        Vector3f end;
    };
    struct SegmentHit {
        uint32_t segmentIndex;
        RaycastInstanceHit hit;
    };
    virtual ~IRaycast() = default;

    /// Writes the nearest hit of each segment that has one, in the order of the segments, and returns their number;
    /// `hits` has room for one a segment. Triggers are ignored.
    /// Worker threads may call it at the same time while the main thread doesn't use physics.
    virtual size_t BatchIntersect(std::span<const Segment> segments, SegmentHit* hits, uint32_t layerMask,
                                  bool staticOnly) = 0;
    /// The nearest hit within `distance`, which may be infinite. The ray's direction is a unit vector.
    virtual bool Raycast(const Ray& ray, uint32_t layerMask, RaycastInstanceHit& hit, float distance) = 0;
};
