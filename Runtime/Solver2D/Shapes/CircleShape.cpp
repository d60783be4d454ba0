#include "Runtime/Solver2D/Shapes/CircleShape.h"
#include "Runtime/Solver2D/Base/BlockAllocator.h"

namespace Solver2D {

Shape* CircleShape::Clone(BlockAllocator& allocator) const { return allocator.New<CircleShape>(*this); }
void CircleShape::DeleteClone(BlockAllocator& allocator) { allocator.Delete(this); }

bool CircleShape::TestPoint(const Transform& transform, Vec2 point) const {
    return SqrMagnitude(point - transform.Apply(p)) <= radius * radius;
}

/// The smaller root of |start + t ray| = radius.
bool CircleShape::RayCast(RayCastOutput& output, const RayCastInput& input, const Transform& transform, int) const {
    const Vec2 start = input.p1 - transform.Apply(p);
    const Vec2 ray = input.p2 - input.p1;
    const float projection = Dot(start, ray);
    const float lengthSquared = SqrMagnitude(ray);
    const float discriminant = projection * projection - lengthSquared * (SqrMagnitude(start) - radius * radius);
    if (discriminant < 0 || lengthSquared < epsilon) return false;

    const float root = -(projection + std::sqrt(discriminant));
    if (!(root >= 0 && root <= input.maxFraction * lengthSquared)) return false;
    output.fraction = root / lengthSquared;
    output.normal = Normalized(start + output.fraction * ray);
    return true;
}

AABB CircleShape::ComputeAABB(const Transform& transform, int) const {
    const Vec2 center = transform.Apply(p);
    return AABB{center, center}.Widened(radius);
}

MassData CircleShape::ComputeMass(float density) const {
    const float mass = density * pi * radius * radius;
    return {mass, p, mass * (0.5f * radius * radius + SqrMagnitude(p))};
}

} // namespace Solver2D
