#pragma once
#include "Runtime/Solver2D/Base/Heap.h"
#include "Runtime/Solver2D/Shapes/EdgeShape.h"

namespace Solver2D {

/// An open polyline without mass. Child i is the edge from vertex i to the next, with its neighbours as ghosts.
class ChainShape final : public Shape {
public:
    HeapArray<Vec2> vertices;
    Vec2 prevVertex, nextVertex; // the ghosts beyond both ends
    bool hasPrevVertex = false, hasNextVertex = false;

    explicit ChainShape(float skin = Tuning().polygonRadius) : Shape(kChain, skin) {}
    void CreateChain(std::span<const Vec2> points); // at least two
    EdgeShape GetChildEdge(int child) const;

    int GetChildCount() const override { return std::max(int(vertices.size()) - 1, 0); }
    Shape* Clone(BlockAllocator& allocator) const override;
    void DeleteClone(BlockAllocator& allocator) override;
    bool TestPoint(const Transform& transform, Vec2 point) const override;
    bool RayCast(RayCastOutput& output, const RayCastInput& input, const Transform&, int child) const override;
    AABB ComputeAABB(const Transform& transform, int child) const override;
    MassData ComputeMass(float density) const override;
};

} // namespace Solver2D
