#include "Runtime/Sprites/Outline/TessellateOutlines.h"
#include "Platform/Tessellation/Tessellator.h"

static constexpr float kWeldDistance = 1e-5f; // pixels

static uint32_t FindOrAddVertex(Vector<Vector2f>& vertices, Vector2f point) {
    const auto found = std::ranges::find_if(vertices, [&](Vector2f vertex) {
        return std::abs(vertex.x - point.x) <= kWeldDistance && std::abs(vertex.y - point.y) <= kWeldDistance;
    });
    const auto index = uint32_t(found - vertices.begin());
    if (found == vertices.end()) vertices.push_back(point);
    return index;
}

void TessellateOutlines(std::span<const OutlinePath> paths, Vector<Vector2f>& vertices, Vector<uint32_t>& indices) {
    std::vector<Tessellator::Contour> contours;
    for (const OutlinePath& path : paths) {
        Tessellator::Contour& contour = contours.emplace_back();
        for (Vector2f point : RemoveCollinearPoints(path.points)) contour.push_back({point.x, point.y});
    }
    const Tessellator::Result mesh = Tessellator::Tessellate(contours, Tessellator::WindingRule::NonZero, 3);

    vertices.clear();
    indices.clear();
    for (const Tessellator::Polygon& triangle : mesh.polygons)
        for (uint32_t corner : triangle)
            indices.push_back(FindOrAddVertex(vertices, {mesh.vertices[corner].x, mesh.vertices[corner].y}));
    for (Vector2f& vertex : vertices) vertex = SnapToPixel(vertex);
}
