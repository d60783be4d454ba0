#pragma once
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <vector>

namespace PhysicsKit {

/// Where two shapes touch, in the world's space. A raft on fine ground has thousands, of which its manifold gets four.
struct TouchingPoint {
    btVector3 normal; // out of the second shape
    btVector3 place;  // on the second shape
    float distance;   // in metres, negative in an overlap
    int triangle = 0; // of the second shape, if that is a mesh
};

struct ShapePair;

/// Replaces the points of a pair's manifold by four of these, or by all if there are fewer. They are those that lie
/// farthest in directions that are fixed on the first shape. So they stay the same ones from step to step, and what
/// lies on them comes to rest. A point keeps the impulses of the one that was there. `points` is scratch memory
/// afterwards.
void ReplacePoints(btPersistentManifold& manifold, const ShapePair& pair, std::vector<TouchingPoint>& points);

/// Adds one point to those of the last steps, as Bullet does.
void AddPoint(btPersistentManifold& manifold, const ShapePair& pair, const TouchingPoint& point);

} // namespace PhysicsKit
