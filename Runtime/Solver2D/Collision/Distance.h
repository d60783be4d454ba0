#pragma once
#include "Runtime/Solver2D/Base/Geometry.h"

// The closest points of two convex sets, by GJK.

namespace Solver2D {

class Shape;

/// One child of a shape as GJK sees it: the hull of a few vertices, rounded by a radius.
struct DistanceProxy {
    Vec2 vertices[maxPolygonVertices];
    int count = 0;
    float radius = 0;

    void Set(const Shape& shape, int child);
    int GetSupport(Vec2 direction) const; // the index of the vertex farthest along the direction
};

/// The simplex that a query ended with, where the next one on the same two proxies starts. Empty before the first
/// query.
struct SimplexCache {
    float metric = 0; // a segment's length, or twice a triangle's area; it tells whether the cache is stale
    uint16_t count = 0;
    uint8_t indexA[3] = {}, indexB[3] = {};
};

struct DistanceInput {
    const DistanceProxy &proxyA, &proxyB;
    Transform transformA, transformB;
    bool useRadii;
};

struct DistanceOutput {
    Vec2 pointA, pointB; // the closest points, in world coordinates
    float distance = 0;  // 0 when they overlap
    int iterations = 0;
};

/// Reads and updates the cache.
DistanceOutput Distance(SimplexCache& cache, const DistanceInput& input);

/// Whether two children of shapes touch or overlap, their radii included.
bool TestOverlap(const Shape& a, int childA, const Shape& b, int childB, const Transform& transformA,
                 const Transform& transformB);

} // namespace Solver2D
