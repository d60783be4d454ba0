#pragma once
#include "Runtime/Solver2D/Shapes/Shape.h"

namespace Solver2D {

class CircleShape final : public Shape {
public:
    Vec2 p; // the centre

    explicit CircleShape(float radius = 0, Vec2 center = {}) : Shape(kCircle, radius), p(center) {}

    Shape* Clone(BlockAllocator& allocator) const override;
    void DeleteClone(BlockAllocator& allocator) override;
    bool TestPoint(const Transform& transform, Vec2 point) const override;
    bool RayCast(RayCastOutput& output, const RayCastInput& input, const Transform&, int child) const override;
    AABB ComputeAABB(const Transform& transform, int child) const override;
    MassData ComputeMass(float density) const override;
};

} // namespace Solver2D
