#include "Runtime/Solver2D/Shapes/EdgeShape.h"
#include "Runtime/Solver2D/Base/BlockAllocator.h"

namespace Solver2D {

Shape* EdgeShape::Clone(BlockAllocator& allocator) const { return allocator.New<EdgeShape>(*this); }
void EdgeShape::DeleteClone(BlockAllocator& allocator) { allocator.Delete(this); }

bool EdgeShape::TestPoint(const Transform&, Vec2) const { return false; }

bool EdgeShape::RayCast(RayCastOutput& output, const RayCastInput& input, const Transform& transform, int) const {
    const Vec2 start = transform.ApplyInverse(input.p1);
    const Vec2 ray = transform.ApplyInverse(input.p2) - start;
    const Vec2 edge = vertex2 - vertex1;
    const Vec2 normal = Normalized(RightPerpendicular(edge));
    const float distance = Dot(normal, vertex1 - start);
    const float approach = Dot(normal, ray);
    const float lengthSquared = SqrMagnitude(edge);
    if (approach == 0 || lengthSquared == 0) return false;

    const float fraction = distance / approach;
    if (!(fraction >= 0 && fraction <= input.maxFraction)) return false;
    const float alongEdge = Dot(start + fraction * ray - vertex1, edge) / lengthSquared;
    // Without a margin, rounding errors let rays slip through where two edges of a line meet.
    const float margin = linearSlop / std::sqrt(lengthSquared);
    if (alongEdge < -margin || alongEdge > 1 + margin) return false;
    output = {transform.q.Apply(distance > 0 ? -normal : normal), fraction};
    return true;
}

AABB EdgeShape::ComputeAABB(const Transform& transform, int) const {
    return AABB::Spanning(transform.Apply(vertex1), transform.Apply(vertex2)).Widened(radius);
}

MassData EdgeShape::ComputeMass(float) const { return {.center = Midpoint(vertex1, vertex2)}; }

} // namespace Solver2D
