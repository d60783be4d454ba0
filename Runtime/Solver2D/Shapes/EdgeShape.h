#pragma once
#include "Runtime/Solver2D/Shapes/Shape.h"

namespace Solver2D {

/// A segment, solid from both sides and without mass. Its ghost vertices say where the outline goes on, so that what
/// slides along doesn't catch on its ends.
class EdgeShape final : public Shape {
public:
    Vec2 vertex1, vertex2;
    Vec2 vertex0, vertex3; // the ghosts before vertex1 and after vertex2
    bool hasVertex0 = false, hasVertex3 = false;

    EdgeShape(Vec2 from, Vec2 to, float skin = Tuning().polygonRadius)
        : Shape(kEdge, skin),
          vertex1(from),
          vertex2(to) {}

    Shape* Clone(BlockAllocator& allocator) const override;
    void DeleteClone(BlockAllocator& allocator) override;
    bool TestPoint(const Transform& transform, Vec2 point) const override;
    bool RayCast(RayCastOutput& output, const RayCastInput& input, const Transform&, int child) const override;
    AABB ComputeAABB(const Transform& transform, int child) const override;
    MassData ComputeMass(float density) const override;
};

} // namespace Solver2D
