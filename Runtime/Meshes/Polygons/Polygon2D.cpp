#include "Runtime/Meshes/Polygons/Polygon2D.h"
#include "Runtime/Core/Report.h"

void Polygon2D::Reset() {
    static constexpr Vector2f kSquare[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    SetPathCount(1);
    SetPath(0, kSquare);
}

void Polygon2D::SetPathCount(int count) { m_Paths.resize(std::max(count, 0)); }

void Polygon2D::SetPath(int index, std::span<const Vector2f> points) {
    if (index == 0 && m_Paths.empty()) SetPathCount(1);
    if (index < 0 || size_t(index) >= m_Paths.size()) {
        ReportError("Failed setting path. Index is out of bounds.");
        return;
    }
    m_Paths[index] = Path(points.begin(), points.end()); // a copy, as `points` may be this path
}
