#include "Runtime/Math/Geometry/PolygonClipping.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include <utility>

bool ClipPolygonAgainstPlane(std::span<const Vector3f> polygon, const Plane& plane, PointList& clipped,
                             PointList& crossings) {
    if (polygon.size() <= 2) return false;
    size_t before = clipped.size();
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vector3f &from = polygon[i], &to = polygon[i + 1 < polygon.size() ? i + 1 : 0];
        bool wasInside = !(plane.GetDistance(from) < 0), isInside = !(plane.GetDistance(to) < 0);
        Vector3f crossing;
        if (isInside != wasInside && IntersectSegmentPlane(from, to, plane, crossing)) {
            clipped.push_back(crossing);
            crossings.push_back(crossing);
        }
        if (isInside) clipped.push_back(to);
    }
    return clipped.size() > before;
}

void CalculateClippedScreenBounds(std::span<const Vector3f> vertices, std::span<const uint8_t> counts,
                                  const Plane& plane, const Matrix4x4f& viewProjection, MinMaxAABB& bounds) {
    PointList clipped, crossings;
    for (uint8_t count : counts) {
        ClipPolygonAgainstPlane(vertices.first(count), plane, clipped, crossings);
        vertices = vertices.subspan(count);
    }
    for (const Vector3f& vertex : clipped) bounds.Encapsulate(viewProjection.ProjectPoint(vertex));
    bounds.min.x = std::max(bounds.min.x, -1.f);
    bounds.min.y = std::max(bounds.min.y, -1.f);
    bounds.max.x = std::min(bounds.max.x, 1.f);
    bounds.max.y = std::min(bounds.max.y, 1.f);
}

namespace {
struct Polygons {
    PointList points;
    TempVector<size_t> counts;

    void Add(std::span<const Vector3f> polygon) {
        points.insert(points.end(), polygon.begin(), polygon.end());
        counts.push_back(polygon.size());
    }
};
} // namespace

void ClipFrustumToBoxAndExtrude(const FrustumPoints& frustum, const Vector3f& direction, const MinMaxAABB& box,
                                PointList& out) {
    constexpr int faces[6][4] = {{0, 1, 2, 3}, {7, 6, 5, 4}, {0, 3, 7, 4}, {1, 5, 6, 2}, {4, 5, 1, 0}, {6, 7, 3, 2}};
    const Plane sides[6] = {{{0, 1, 0}, -box.min.y}, {{0, -1, 0}, box.max.y}, {{1, 0, 0}, -box.min.x},
                            {{-1, 0, 0}, box.max.x}, {{0, 0, 1}, -box.min.z}, {{0, 0, -1}, box.max.z}};
    Polygons polygons, clipped;
    for (auto& f : faces) polygons.Add(std::array{frustum[f[0]], frustum[f[1]], frustum[f[2]], frustum[f[3]]});
    PointList cut;
    for (const Plane& side : sides) {
        clipped.points.clear(), clipped.counts.clear(), cut.clear();
        std::span<const Vector3f> rest = polygons.points;
        for (size_t count : polygons.counts) {
            size_t before = clipped.points.size();
            if (ClipPolygonAgainstPlane(rest.first(count), side, clipped.points, cut))
                clipped.counts.push_back(clipped.points.size() - before);
            rest = rest.subspan(count);
        }
        if (!cut.empty() && &side != &sides[5]) clipped.Add(cut); // the cap that closes the volume
        std::swap(polygons, clipped);
    }

    out.reserve(out.size() + 2 * polygons.points.size());
    for (const Vector3f& point : polygons.points) {
        out.push_back(point);
        float exit = 1e30f; // the point is in the box, so only the exit distance matters
        for (auto axis : {&Vector3f::x, &Vector3f::y, &Vector3f::z})
            if (float d = direction.*axis; std::abs(d) > 1e-10f)
                exit = std::min(exit, (point.*axis - (d > 0 ? box.min : box.max).*axis) / d);
        out.push_back(point - direction * std::max(exit, 0.f));
    }
}
