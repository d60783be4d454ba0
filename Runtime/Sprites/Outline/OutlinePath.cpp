#include "Runtime/Sprites/Outline/OutlinePath.h"
#include "Runtime/Math/Direction.h"

static constexpr float kCollinearDistance = 1e-4f; // pixels

OutlinePath::OutlinePath(Vector<OutlinePoint> tracedPoints, bool hole, Vector2f imageSize)
    : points(tracedPoints),
      isHole(hole),
      m_UnreducedPoints(std::move(tracedPoints)) {
    UpdateBounds(imageSize);
}

void OutlinePath::UpdateBounds(Vector2f imageSize) {
    boundsMin = imageSize;
    boundsMax = {};
    for (const OutlinePoint& point : points) {
        boundsMin = Min(boundsMin, point.position);
        boundsMax = Max(boundsMax, point.position);
    }
    boundsMin = Max(boundsMin, Vector2f());
    boundsMax = Min(boundsMax, imageSize);
}

// ---- Clipping (Sutherland-Hodgman)

void OutlinePath::ClipToBounds() {
    for (int axis = 0; axis < 2; ++axis) {
        ClipAgainstEdge(axis, boundsMin[axis], 1);
        ClipAgainstEdge(axis, boundsMax[axis], -1);
    }
}

static Vector2f IntersectClipEdge(Vector2f inside, Vector2f outside, int axis, float limit) {
    const int other = 1 - axis;
    const double t = (double(limit) - inside[axis]) / (double(outside[axis]) - inside[axis]);
    Vector2f crossing;
    crossing[axis] = limit;
    crossing[other] = float(inside[other] + t * (double(outside[other]) - inside[other]));
    return crossing;
}

void OutlinePath::ClipAgainstEdge(int axis, float limit, float insideSign) {
    auto isInside = [&](Vector2f point) { return (point[axis] - limit) * insideSign >= 0; };
    Vector<OutlinePoint> clipped;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector2f current = GetPosition(i), next = GetPosition(i, 1);
        if (isInside(next)) {
            if (!isInside(current)) clipped.push_back({.position = IntersectClipEdge(next, current, axis, limit)});
            clipped.push_back(points[Wrap(i, 1)]);
        } else if (isInside(current)) {
            clipped.push_back({.position = IntersectClipEdge(current, next, axis, limit)});
        }
    }
    points = std::move(clipped);
}

// ---- Points

void ComputeVertexNormal(std::span<OutlinePoint> points, size_t index) {
    const size_t count = points.size();
    if (count < 3) return;
    auto getEdgeNormal = [](Vector2f from, Vector2f to) {
        return GetDirectionOr(Vector2f{to.y - from.y, from.x - to.x});
    };
    const Vector2f vertex = points[index].position;
    const Vector2f previous = points[(index + count - 1) % count].position, next = points[(index + 1) % count].position;
    points[index].normal = GetDirectionOr(getEdgeNormal(previous, vertex) + getEdgeNormal(vertex, next));
}

static bool IsOnSegment(Vector2f point, Vector2f a, Vector2f b) {
    const Vector2f segment = b - a;
    const float t = segment == Vector2f() ? 0 : std::clamp(Dot(point - a, segment) / SqrMagnitude(segment), 0.f, 1.f);
    return Magnitude(a + segment * t - point) <= kCollinearDistance;
}

Vector<Vector2f> RemoveCollinearPoints(std::span<const OutlinePoint> points) {
    Vector<Vector2f> kept;
    for (size_t i = 0; i < points.size(); ++i) {
        const bool isBetween = i > 0 && i + 1 < points.size();
        if (!isBetween || !IsOnSegment(points[i].position, kept.back(), points[i + 1].position))
            kept.push_back(points[i].position);
    }
    if (kept.size() >= 3 && IsOnSegment(kept.front(), kept.back(), kept[1])) kept.erase(kept.begin());
    if (kept.size() >= 3 && IsOnSegment(kept.back(), kept[kept.size() - 2], kept.front())) kept.pop_back();
    return kept;
}
