#pragma once
#include "Runtime/Solver2D/Collision/Manifold.h"

// The narrow phase: the manifold of two shapes at two transforms. It has no points when they are farther apart than
// the sum of their radii. New points have no impulses.

namespace Solver2D {

class CircleShape;
class EdgeShape;
class PolygonShape;

void CollideCircles(Manifold& manifold, const CircleShape& a, const Transform& transformA, const CircleShape& b,
                    const Transform& transformB);
void CollidePolygonAndCircle(Manifold& manifold, const PolygonShape& a, const Transform& transformA,
                             const CircleShape& b, const Transform& transformB);
void CollideEdgeAndCircle(Manifold& manifold, const EdgeShape& a, const Transform& transformA, const CircleShape& b,
                          const Transform& transformB);

/// The separating axis test; then the incident edge is clipped to the reference face.
void CollidePolygons(Manifold& manifold, const PolygonShape& a, const Transform& transformA, const PolygonShape& b,
                     const Transform& transformB);

/// The separating axis test and clipping, limited to the axes that the edge's ghost vertices allow. Both shapes are
/// rounded by polygonRadius, whatever their own radii.
void CollideEdgeAndPolygon(Manifold& manifold, const EdgeShape& a, const Transform& transformA, const PolygonShape& b,
                           const Transform& transformB, float polygonRadius);

} // namespace Solver2D
