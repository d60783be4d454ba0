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
    int GetSupport(Vec2 direction) const; // the first of the vertices that lie farthest that way
};

/// The simplex that a query ended with, from which the next one on the same pair starts. It begins empty.
struct SimplexCache {
    float metric = 0; // its length or area
    uint16_t count = 0;
    uint8_t indexA[3] = {}, indexB[3] = {};
};

struct DistanceInput {
    const DistanceProxy &proxyA, &proxyB;
    Transform transformA, transformB;
    bool useRadii;
};

struct DistanceOutput {
    Vec2 pointA, pointB; // in the world
    float distance = 0;  // 0 when they overlap
    int iterations = 0;
};

DistanceOutput Distance(SimplexCache& cache, const DistanceInput& input);

/// With their radii.
bool TestOverlap(const Shape& a, int childA, const Shape& b, int childB, const Transform& transformA,
                 const Transform& transformB);

} // namespace Solver2D
