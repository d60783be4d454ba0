#pragma once
#include "Runtime/Solver2D/Base/Geometry.h"

namespace Solver2D {

class BlockAllocator;

struct MassData {
    float mass = 0;
    Vec2 center; // in the shape's coordinates
    float I = 0; // rotational inertia about the shape's origin
};

/// Geometry in a body's coordinates. A shape is a plain value until a fixture clones it. It consists of convex
/// children, which the broad phase and contacts treat one by one; only a chain has more than one.
class Shape {
public:
    enum Kind : int { kCircle, kEdge, kPolygon, kChain, kKindCount };

    Kind kind;
    float radius; // a circle's own; other shapes are rounded by it, as by a skin

    virtual Shape* Clone(BlockAllocator& allocator) const = 0;
    virtual void DeleteClone(BlockAllocator& allocator) = 0;

    virtual int GetChildCount() const { return 1; }
    /// Points and rays are in world coordinates. Neither test includes the skin. A ray that starts inside hits nothing.
    virtual bool TestPoint(const Transform& transform, Vec2 point) const = 0;
    virtual bool RayCast(RayCastOutput& output, const RayCastInput& input, const Transform& transform,
                         int child) const = 0;
    virtual AABB ComputeAABB(const Transform& transform, int child) const = 0;
    virtual MassData ComputeMass(float density) const = 0;

protected:
    Shape(Kind kind, float radius) : kind(kind), radius(radius) {}
    ~Shape() = default;
};

} // namespace Solver2D
