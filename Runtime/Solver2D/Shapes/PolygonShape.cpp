#include "Runtime/Solver2D/Shapes/PolygonShape.h"
#include "Runtime/Solver2D/Base/BlockAllocator.h"

namespace Solver2D {

/// In metres. Things 5 cm thick keep their corners, also where rounding errors bring these a little closer together.
static constexpr float kWeldDistance = 0.0499f;
static constexpr float kThird = 1.f / 3;

namespace {
struct Outline {
    Vec2 points[maxPolygonVertices];
    int count = 0;
};
} // namespace

static Outline Weld(std::span<const Vec2> points) {
    Outline kept;
    for (Vec2 point : points.first(std::min<size_t>(points.size(), maxPolygonVertices))) {
        auto isClose = [&](Vec2 other) { return SqrMagnitude(point - other) < kWeldDistance * kWeldDistance; };
        if (std::none_of(kept.points, kept.points + kept.count, isClose)) kept.points[kept.count++] = point;
    }
    return kept;
}

/// Above 0 if b lies to the left of a, as seen from the given point. With floats, rounding errors would put nearly
/// collinear points on either side, and the hull would turn back at one of them.
static double GetSide(Vec2 from, Vec2 a, Vec2 b) {
    return (double(a.x) - from.x) * (double(b.y) - from.y) - (double(a.y) - from.y) * (double(b.x) - from.x);
}

/// The point that has all others to its left, seen from the given one; of collinear ones the farthest.
static int FindNextOnHull(const Outline& cloud, int from) {
    int next = from == 0 ? 1 : 0;
    for (int i = next + 1; i < cloud.count; ++i) {
        const Vec2 start = cloud.points[from], best = cloud.points[next], other = cloud.points[i];
        const double side = GetSide(start, best, other);
        if (side < 0 || (side == 0 && SqrMagnitude(other - start) > SqrMagnitude(best - start))) next = i;
    }
    return next;
}

/// Gift wrapping, from the lowest of the rightmost points. Empty when the points make no polygon.
static Outline ComputeHull(std::span<const Vec2> points) {
    const Outline cloud = Weld(points);
    if (cloud.count < 3) return {};
    int first = 0;
    for (int i = 1; i < cloud.count; ++i) {
        const Vec2 point = cloud.points[i], best = cloud.points[first];
        if (point.x > best.x || (point.x == best.x && point.y < best.y)) first = i;
    }

    Outline hull;
    int current = first;
    do {
        if (hull.count == maxPolygonVertices) return {}; // rounding errors keep the hull from closing
        hull.points[hull.count++] = cloud.points[current];
        current = FindNextOnHull(cloud, current);
    } while (current != first);
    return hull.count < 3 ? Outline() : hull;
}

/// The mass data at a density of 1, summed over a fan of triangles. The fan's apex lies inside the polygon: the origin,
/// which may be far away, would cost the cross products their precision.
static MassData Integrate(std::span<const Vec2> vertices) {
    Vec2 apex;
    for (Vec2 vertex : vertices) apex += vertex;
    apex /= float(vertices.size());

    float area = 0, inertia = 0;
    Vec2 center; // relative to the apex
    for (size_t i = 0; i < vertices.size(); ++i) {
        const Vec2 a = vertices[i] - apex;
        const Vec2 b = vertices[(i + 1) % vertices.size()] - apex;
        const float doubleArea = Cross(a, b);
        area += 0.5f * doubleArea;
        center += 0.5f * doubleArea * kThird * (a + b);
        inertia += 0.25f * kThird * doubleArea * (Dot(a, a) + Dot(a, b) + Dot(b, b));
    }
    center *= InverseOrZero(area);
    const Vec2 centroid = center + apex;
    // The parallel axis theorem, twice: from the apex to the centroid, and on to the origin.
    return {area, centroid, inertia + area * (SqrMagnitude(centroid) - SqrMagnitude(center))};
}

bool IsValidPolygonShape(std::span<const Vec2> points) {
    if (points.size() > maxPolygonVertices || !std::ranges::all_of(points, IsFiniteVector)) return false;
    const Outline hull = ComputeHull(points); // welding leaves no edge without a length
    if (hull.count == 0) return false;
    const float area = Integrate({hull.points, size_t(hull.count)}).mass;
    return std::isfinite(area) && area > epsilon;
}

void PolygonShape::Set(std::span<const Vec2> points) {
    Outline hull = ComputeHull(points);
    if (hull.count == 0) hull = {{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}, 4};
    count = hull.count;
    std::copy_n(hull.points, count, vertices);
    for (int i = 0; i < count; ++i) normals[i] = Normalized(RightPerpendicular(vertices[Next(i)] - vertices[i]));
    centroid = Integrate({vertices, size_t(count)}).center;
}

Shape* PolygonShape::Clone(BlockAllocator& allocator) const { return allocator.New<PolygonShape>(*this); }
void PolygonShape::DeleteClone(BlockAllocator& allocator) { allocator.Delete(this); }

bool PolygonShape::TestPoint(const Transform& transform, Vec2 point) const {
    const Vec2 local = transform.ApplyInverse(point);
    for (int i = 0; i < count; ++i)
        if (Dot(normals[i], local - vertices[i]) > 0) return false;
    return true;
}

/// Clips the ray by the half-plane of each edge. The hit is where it enters the last of them.
bool PolygonShape::RayCast(RayCastOutput& output, const RayCastInput& input, const Transform& transform, int) const {
    const Vec2 start = transform.ApplyInverse(input.p1);
    const Vec2 ray = transform.ApplyInverse(input.p2) - start;
    float enter = 0, leave = input.maxFraction;
    int enteredEdge = -1;
    for (int i = 0; i < count; ++i) {
        const float depth = Dot(normals[i], vertices[i] - start);
        const float outward = Dot(normals[i], ray);
        if (outward == 0 && depth < 0) return false;
        if (outward < 0 && depth < enter * outward) {
            enter = depth / outward;
            enteredEdge = i;
        } else if (outward > 0 && depth < leave * outward) {
            leave = depth / outward;
        }
        if (leave < enter) return false;
    }
    if (enteredEdge < 0) return false;
    output = {transform.q.Apply(normals[enteredEdge]), enter};
    return true;
}

AABB PolygonShape::ComputeAABB(const Transform& transform, int) const {
    const Vec2 first = transform.Apply(vertices[0]);
    AABB box{first, first};
    for (int i = 1; i < count; ++i) {
        const Vec2 vertex = transform.Apply(vertices[i]);
        box = box.Union({vertex, vertex});
    }
    return box.Widened(radius);
}

MassData PolygonShape::ComputeMass(float density) const {
    const MassData unit = Integrate({vertices, size_t(count)});
    return {density * unit.mass, unit.center, density * unit.I};
}

} // namespace Solver2D
