#pragma once
#include "Runtime/Math/Geometry/Ray.h"
#include "Runtime/Objects/ClassRegistry.h"
#include <span>

struct RaycastInstanceHit {
    Vector3f point;
    Vector3f normal;
    InstanceID colliderInstanceID = 0;
    InstanceID bodyInstanceID = 0; // the collider's own, if no rigid body holds it
};

/// Rays against the colliders of 3D physics, for particles and flares. All is in world space.
class IRaycast {
public:
    struct Segment {
        uint32_t particleIndex; // the caller's: not read
        Vector3f start;
        Vector3f end;
    };
    struct SegmentHit {
        uint32_t segmentIndex;
        RaycastInstanceHit hit;
    };
    virtual ~IRaycast() = default;

    /// Writes the nearest hit of each segment that has one, in the order of the segments, and returns their number;
    /// `hits` has room for one a segment. Triggers stop nothing, and only 256 colliders near the segments are looked
    /// at. Worker threads may call it side by side while the main thread leaves physics alone.
    virtual size_t BatchIntersect(std::span<const Segment> segments, SegmentHit* hits, uint32_t layerMask,
                                  bool staticOnly) = 0;
    /// The nearest hit within `distance`, which may be infinite. The ray's direction is a unit vector.
    virtual bool Raycast(const Ray& ray, uint32_t layerMask, RaycastInstanceHit& hit, float distance) = 0;
};
