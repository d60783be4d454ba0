#include "Platform/Tessellation/Tessellator.h"
#include "Platform/Tessellation/ConvexMerging.h"
#include <GL/glu.h>
#include <cassert>
#include <cmath>
#include <memory>

namespace Tessellator {
namespace {

struct Triangulation {
    std::vector<Point> vertices;
    std::vector<uint32_t> corners;
    bool hasFailed = false;

    /// Returns the vertex's index plus one as the pointer by which GLU identifies it, as null would mean no vertex.
    void* AddVertex(Point point) {
        vertices.push_back(point);
        return reinterpret_cast<void*>(uintptr_t(vertices.size()));
    }
};

void OnCorner(void* vertex, Triangulation* result) {
    result->corners.push_back(uint32_t(reinterpret_cast<uintptr_t>(vertex) - 1));
}
void OnCrossing(GLdouble at[3], void* [4], GLfloat[4], void** vertex, Triangulation* result) {
    *vertex = result->AddVertex({float(at[0]), float(at[1])});
}
void OnError(GLenum, Triangulation* result) { result->hasFailed = true; }
void OnEdgeFlag(GLboolean) {} // with this callback set, GLU emits plain triangles instead of fans and strips

Triangulation Triangulate(std::span<const Contour> contours, WindingRule rule) {
    const std::unique_ptr<GLUtesselator, void (*)(GLUtesselator*)> owner(gluNewTess(), gluDeleteTess);
    GLUtesselator* glu = owner.get();
    if (!glu) return {};
    gluTessCallback(glu, GLU_TESS_VERTEX_DATA, reinterpret_cast<_GLUfuncptr>(OnCorner));
    gluTessCallback(glu, GLU_TESS_COMBINE_DATA, reinterpret_cast<_GLUfuncptr>(OnCrossing));
    gluTessCallback(glu, GLU_TESS_ERROR_DATA, reinterpret_cast<_GLUfuncptr>(OnError));
    gluTessCallback(glu, GLU_TESS_EDGE_FLAG, reinterpret_cast<_GLUfuncptr>(OnEdgeFlag));
    gluTessProperty(glu, GLU_TESS_WINDING_RULE,
                    rule == WindingRule::Odd ? GLU_TESS_WINDING_ODD : GLU_TESS_WINDING_NONZERO);
    gluTessNormal(glu, 0, 0, 1);

    Triangulation result;
    gluTessBeginPolygon(glu, &result);
    for (const Contour& contour : contours) {
        gluTessBeginContour(glu);
        for (Point point : contour) {
            GLdouble coordinates[] = {point.x, point.y, 0};
            gluTessVertex(glu, coordinates, result.AddVertex(point));
        }
        gluTessEndContour(glu);
    }
    gluTessEndPolygon(glu);
    if (result.hasFailed) return {};
    return result;
}

} // namespace

Result Tessellate(std::span<const Contour> contours, WindingRule rule, size_t maxPolygonVertices) {
    assert(maxPolygonVertices >= 3);
    for (const Contour& contour : contours)
        for (Point point : contour)
            if (!std::isfinite(point.x) || !std::isfinite(point.y)) return {};

    Triangulation triangulation = Triangulate(contours, rule);
    const std::vector<uint32_t>& corners = triangulation.corners;
    Result result{std::move(triangulation.vertices), {}};
    for (size_t i = 0; i + 2 < corners.size(); i += 3)
        result.polygons.push_back({corners[i], corners[i + 1], corners[i + 2]});
    if (maxPolygonVertices > 3) MergeConvexPolygons(result, maxPolygonVertices);
    return result;
}

} // namespace Tessellator
