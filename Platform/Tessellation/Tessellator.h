#pragma once
#include <cstdint>
#include <span>
#include <vector>

/// Cuts the area that closed contours enclose into convex polygons. Contours may be concave, cross themselves and each
/// other, and run either way round. It keeps no state, so any thread may call it.
namespace Tessellator {

struct Point {
    float x, y;
};
using Contour = std::vector<Point>;

/// Decides which points are inside, by the number of times that the contours wind around them.
enum class WindingRule { Odd, NonZero };

using Polygon = std::vector<uint32_t>; // indices of vertices, counter-clockwise

struct Result {
    std::vector<Point> vertices; // points of the contours and their crossings; some may be unused
    std::vector<Polygon> polygons;
};

/// With a maxPolygonVertices of 3 the polygons are triangles. Returns no polygons if the contours enclose no area or a
/// point is not finite.
Result Tessellate(std::span<const Contour> contours, WindingRule rule, size_t maxPolygonVertices);

} // namespace Tessellator
