#pragma once
#include "Platform/Physics/Pose.h"
#include <cstdint>
#include <span>

// Arguments and results of queries, all in world space. Queries see a shape at its current pose, without a step in
// between. They change nothing, so any number of threads may run them while nobody changes the scene.
namespace PhysicsKit {

class Actor;
class Shape;

struct QueryFilter {
    uint32_t groups = ~0u; // bit n lets shapes of collision group n through
    bool staticOnly = false;
    bool skipTriggers = false;
    /// Leaves out the shapes for which `isIgnored(*asker, shape)` is true. Both may be null.
    const Shape* asker = nullptr;
    bool (*isIgnored)(const Shape& asker, const Shape& shape) = nullptr;
    std::span<const Shape* const> skipped = {}; // these are left out, too
};

/// A segment with a radius: a sphere when both ends are the same.
struct Capsule {
    Vec3 from, to;
    float radius = 0;
};

/// Where a ray or a sweep meets a shape.
struct Hit {
    Shape* shape = nullptr;
    Vec3 point;
    Vec3 normal; // away from the shape
    float distance = 0;
    uint32_t faceID = 0; // index of the triangle that was hit, for triangle meshes and height fields
    float u = 0, v = 0;  // barycentric weights of that triangle's second and third corner, for rays only
};

/// How a capsule has to move to leave a shape.
struct Penetration {
    Vec3 point;  // on the shape
    Vec3 normal; // away from the shape
    float depth = 0;
};

class RaycastReport {
public:
    virtual bool OnHit(const Hit& hit) = 0; // false ends the query

protected:
    ~RaycastReport() = default;
};

} // namespace PhysicsKit
