#include "Runtime/Physics2D/Colliders/PolygonColliderBase2D.h"
#include "Platform/Tessellation/Tessellator.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr float kSamePointSquared = Solver2D::linearSlop * Solver2D::linearSlop;
static constexpr float kFarthestPointSquared = 1e12f; // measured from the body's origin

template <class Kind> void PolygonColliderBase2D::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(PolygonColliderBase2D)

static void AppendUnlessRepeated(auto& points, float x, float y) {
    if (points.empty() || SqrMagnitude(Vector2f{x - points.back().x, y - points.back().y}) > kSamePointSquared)
        points.push_back({x, y});
}

/// The path in the body's coordinates. Empty if a point is not finite or too far out.
static Tessellator::Contour MapPath(const Polygon2D::Path& path, const Matrix4x4f& toBody) {
    Tessellator::Contour contour;
    for (Vector2f point : path) {
        const Vector3f mapped = toBody.TransformPoint({point.x, point.y, 0});
        if (!(SqrMagnitude(mapped) <= kFarthestPointSquared)) return {};
        AppendUnlessRepeated(contour, mapped.x, mapped.y);
    }
    return contour;
}

static Tessellator::Result DecomposePaths(std::span<const Polygon2D::Path> paths, const Matrix4x4f& toBody) {
    std::vector<Tessellator::Contour> contours;
    for (const Polygon2D::Path& path : paths)
        if (path.size() >= 3) contours.push_back(MapPath(path, toBody));
    return Tessellator::Tessellate(contours, Tessellator::WindingRule::Odd, Solver2D::maxPolygonVertices);
}

void PolygonColliderBase2D::Create(const Placement& placement) {
    const std::span<const Polygon2D::Path> paths = GetPaths();
    if (paths.empty() || paths.front().size() < 3) return;

    const Tessellator::Result pieces = DecomposePaths(paths, placement.toBody);
    TempVector<Vector2f> corners;
    for (const Tessellator::Polygon& piece : pieces.polygons) {
        corners.clear();
        for (uint32_t index : piece) AppendUnlessRepeated(corners, pieces.vertices[index].x, pieces.vertices[index].y);
        if (!Solver2D::IsValidPolygonShape(corners)) continue;
        Solver2D::PolygonShape shape(placement.skin);
        shape.Set(corners);
        CreateFixture(placement, shape);
    }
}
