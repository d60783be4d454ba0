/*
 * Splits navigation polygons so that corners of others no longer lie in the middle of their edges.
 * CutWhereEdgesMeetInPart collects the corners of all polygons, inserts those that touch an edge
 * into each outline, and passes on unchanged the polygons that gained none. A changed outline is
 * halved recursively by CutAcross, or becomes a fan of triangles if its middle has a height of its
 * own. The outlines must be convex, with their corners in order.
 */
#include "Packer/Navigation/PolygonCutting.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Mesh/TileFormat.h"
#include <algorithm>
#include <numeric>

using namespace Nav;

// The plain average of the corners, which lies inside a convex outline. There must be at least one
// corner, as the sum is divided by their number.
Vector3f MiddleOf(const std::vector<Vector3f>& corners) {
    return std::accumulate(corners.begin(), corners.end(), Vector3f()) / float(corners.size());
}

namespace {
/// The points that lie inside an edge, from its start to its end.
std::vector<Vector3f> FindPointsOnEdge(const std::vector<Vector3f>& points, const Vector3f& start, const Vector3f& end,
                                       float tolerance) {
    // Start and end must differ, or this divides by 0.
    const float length = Magnitude(end - start);
    const Vector3f direction = (end - start) / length;
    std::vector<std::pair<float, Vector3f>> found;
    for (const Vector3f& point : points) {
        const float along = Dot(point - start, direction);
        // Along an edge from x = 0 to 10, a point at x = 4 is kept, but the edge's own ends, at 0
        // and 10, are dropped. The distance counts height too, so a corner on the floor above
        // isn't taken.
        if (along > tolerance && along < length - tolerance && Magnitude(start + direction * along - point) < tolerance)
            found.emplace_back(along, point);
    }
    std::ranges::sort(found, {}, &std::pair<float, Vector3f>::first);

    std::vector<Vector3f> sorted;
    // Polygons that share a corner each contribute it, so near-equal points follow one another
    // here and only the first stays.
    for (const auto& [along, point] : found)
        if (sorted.empty() || Magnitude(point - sorted.back()) > tolerance) sorted.push_back(point);
    return sorted;
}

std::vector<Vector3f> AddPointsToOutline(const std::vector<Vector3f>& corners, const std::vector<Vector3f>& points,
                                         float tolerance) {
    MinMaxAABB box;
    for (const Vector3f& corner : corners) box.Encapsulate(corner);
    const Vector3f margin{tolerance, tolerance, tolerance}, low = box.min - margin, high = box.max + margin;
    std::vector<Vector3f> near;
    std::ranges::copy_if(points, std::back_inserter(near),
                         [&](const Vector3f& point) { return Min(Max(point, low), high) == point; });

    std::vector<Vector3f> outline;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector3f &start = corners[i], &end = corners[(i + 1) % corners.size()];
        outline.push_back(start);
        std::ranges::copy(FindPointsOnEdge(near, start, end, tolerance), std::back_inserter(outline));
    }
    return outline;
}

/// Cuts a convex outline from its flattest corner to the one across, until no piece has a corner on an edge. This adds
/// no corners inside, so the way straight through a room stays straight.
void CutAcross(std::vector<Vector3f> outline, int area, std::vector<NavMeshPlan::Polygon>& pieces) {
    constexpr float kLeastTurn = 0.01f, kRightAngle = 1.5708f; // in radians
    const auto angle = [](const Vector3f& a, const Vector3f& b) {
        return std::atan2(std::abs(cross2D(a, b)), dot2D(a, b));
    };
    const size_t count = outline.size();
    const auto turnAt = [&](size_t i) {
        const Vector3f &corner = outline[i], &before = outline[(i + count - 1) % count];
        return angle(corner - before, outline[(i + 1) % count] - corner);
    };
    size_t flattest = 0;
    for (size_t i = 1; i < count; ++i)
        if (turnAt(i) < turnAt(flattest)) flattest = i;
    if (count == 3 || (count <= NAV_POLY_MAX_VERTS && turnAt(flattest) > kLeastTurn))
        return pieces.push_back({std::move(outline), area});

    std::ranges::rotate(outline, outline.begin() + flattest);
    const Vector3f start = outline.front(), edge = outline[1] - outline.back();
    // The start's two neighbours are left out, since a cut to them would split nothing off. With
    // four or more corners, at least one candidate remains.
    const auto across = std::ranges::min_element(outline.begin() + 2, outline.end() - 1, {}, [&](const Vector3f& end) {
        return std::abs(angle(edge, end - start) - kRightAngle);
    });
    // Both pieces keep the two ends of the cut. For corners P, A, B, C, D and a cut from P to B,
    // rest is B, C, D, P and outline becomes P, A, B. The copy must come before the erase, which
    // drops C and D.
    std::vector<Vector3f> rest(across, outline.end());
    rest.push_back(start);
    outline.erase(across + 1, outline.end());
    CutAcross(std::move(outline), area, pieces);
    CutAcross(std::move(rest), area, pieces);
}
} // namespace

std::vector<NavMeshPlan::Polygon> CutWhereEdgesMeetInPart(const std::vector<NavMeshPlan::Polygon>& polygons,
                                                          float tolerance) {
    std::vector<Vector3f> allCorners;
    for (const NavMeshPlan::Polygon& polygon : polygons)
        std::ranges::copy(polygon.corners, std::back_inserter(allCorners));

    std::vector<NavMeshPlan::Polygon> cut;
    for (const NavMeshPlan::Polygon& polygon : polygons) {
        const std::vector<Vector3f> outline = AddPointsToOutline(polygon.corners, allCorners, tolerance);
        if (outline.size() == polygon.corners.size()) {
            cut.push_back(polygon);
        } else if (!polygon.middleHeight) {
            CutAcross(outline, polygon.area, cut);
        } else { // triangles around the middle keep its height
            // The middle comes from the original corners, so that added points don't shift it.
            Vector3f middle = MiddleOf(polygon.corners);
            middle.y = *polygon.middleHeight;
            for (size_t i = 0; i < outline.size(); ++i)
                cut.push_back({{middle, outline[i], outline[(i + 1) % outline.size()]}, polygon.area});
        }
    }
    return cut;
}
