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

/// Which points are inside, by how often the contours wind around them.
enum class WindingRule { Odd, NonZero };

using Polygon = std::vector<uint32_t>; // indices of vertices, counter-clockwise

struct Result {
    std::vector<Point> vertices; // those of the contours, and where they cross; not all need be used
    std::vector<Polygon> polygons;
};

/// With maxPolygonVertices 3 the polygons are triangles. No polygons when there is no area, or a point is not finite.
Result Tessellate(std::span<const Contour> contours, WindingRule rule, size_t maxPolygonVertices);

} // namespace Tessellator
