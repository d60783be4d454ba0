#pragma once
#include "Runtime/Solver2D/Shapes/Shape.h"
#include <span>

namespace Solver2D {

/// A convex polygon, counter-clockwise.
class PolygonShape final : public Shape {
public:
    Vec2 centroid;
    Vec2 vertices[maxPolygonVertices];
    Vec2 normals[maxPolygonVertices]; // outward, of the edge from vertex i to the next
    int count = 0;

    explicit PolygonShape(float skin = Tuning().polygonRadius) : Shape(kPolygon, skin) {}

    /// Becomes the convex hull of the first maxPolygonVertices points, of which those less than 0.05 apart are welded.
    /// Where that leaves no polygon, it becomes a box from (-1, -1) to (1, 1): ask IsValidPolygonShape first.
    void Set(std::span<const Vec2> points);
    int Next(int vertex) const { return vertex + 1 < count ? vertex + 1 : 0; }

    Shape* Clone(BlockAllocator& allocator) const override;
    void DeleteClone(BlockAllocator& allocator) override;
    bool TestPoint(const Transform& transform, Vec2 point) const override;
    bool RayCast(RayCastOutput& output, const RayCastInput& input, const Transform&, int child) const override;
    AABB ComputeAABB(const Transform& transform, int child) const override;
    MassData ComputeMass(float density) const override;
};

/// Whether PolygonShape::Set takes all these points and makes a polygon with a finite area of them.
bool IsValidPolygonShape(std::span<const Vec2> points);

} // namespace Solver2D
