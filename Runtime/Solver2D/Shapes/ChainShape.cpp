#include "Runtime/Solver2D/Shapes/ChainShape.h"
#include "Runtime/Solver2D/Base/BlockAllocator.h"
#include <cassert>

namespace Solver2D {

void ChainShape::CreateChain(std::span<const Vec2> points) {
    assert(points.size() >= 2);
    vertices.assign(points.begin(), points.end());
    prevVertex = nextVertex = {};
    hasPrevVertex = hasNextVertex = false;
}

EdgeShape ChainShape::GetChildEdge(int child) const {
    const bool isFirst = child == 0;
    const bool isLast = child == GetChildCount() - 1;
    EdgeShape edge(vertices[child], vertices[child + 1], radius);
    edge.vertex0 = isFirst ? prevVertex : vertices[child - 1];
    edge.vertex3 = isLast ? nextVertex : vertices[child + 2];
    edge.hasVertex0 = !isFirst || hasPrevVertex;
    edge.hasVertex3 = !isLast || hasNextVertex;
    return edge;
}

Shape* ChainShape::Clone(BlockAllocator& allocator) const { return allocator.New<ChainShape>(*this); }
void ChainShape::DeleteClone(BlockAllocator& allocator) { allocator.Delete(this); }

bool ChainShape::TestPoint(const Transform&, Vec2) const { return false; }

bool ChainShape::RayCast(RayCastOutput& output, const RayCastInput& input, const Transform& transform,
                         int child) const {
    return EdgeShape(vertices[child], vertices[child + 1]).RayCast(output, input, transform, 0);
}

/// Not widened by the radius, unlike an edge's box: the margin of fat boxes covers a skin of the usual size.
AABB ChainShape::ComputeAABB(const Transform& transform, int child) const {
    return AABB::Spanning(transform.Apply(vertices[child]), transform.Apply(vertices[child + 1]));
}

MassData ChainShape::ComputeMass(float) const { return {}; }

} // namespace Solver2D
