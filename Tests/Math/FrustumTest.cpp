/*
 * Checks the geometry of view frustums: their corners, slices and bounding spheres, the clipping
 * of polygons, the screen area of a light, and the volume that can cast shadows into view. Most
 * tests share one camera with round numbers, so that expected points can be worked out by hand: at
 * distance d from the camera, the view reaches d to each side.
 */
#include "Runtime/Math/Geometry/PolygonClipping.h"
#include "Tests/Support/IsNear.h"

namespace {
/// A camera at (0, 0, 5) that looks along -z. At z = 0 it sees x and y from -5 to 5.
Matrix4x4f MakeViewProjection() {
    Matrix4x4f projection, view;
    projection.SetPerspective(90, 1, 1, 9);
    view.SetTranslate({0, 0, -5});
    return projection * view;
}
// The inverse matrix takes the corners of the clip volume back into the world. Points 0 to 3 are
// on the near plane and 4 to 7 on the far plane, both starting at the lowest x and y.
FrustumPoints MakeFrustum() {
    Matrix4x4f inverse;
    Matrix4x4f::Invert(MakeViewProjection(), inverse);
    return GetFrustumPoints(inverse);
}
bool Holds(std::span<const Vector3f> points, const Vector3f& wanted) {
    return std::any_of(points.begin(), points.end(), [&](auto& p) { return Magnitude(p - wanted) < 1e-3f; });
}
} // namespace

TEST(Frustum, CornersAndSlices) {
    FrustumPoints frustum = MakeFrustum();
    EXPECT_THAT(frustum[0], IsNear({-1, -1, 4}));
    EXPECT_THAT(frustum[1], IsNear({1, -1, 4}));
    EXPECT_THAT(frustum[6], IsNear({9, 9, -4}));
    EXPECT_THAT(frustum[7], IsNear({-9, 9, -4}));
    // The fractions run from the near to the far distance. 0.25 gives 1 + 0.25 * 8 = 3, so z is 2
    // and the half width 3; 0.5 gives distance 5 at z = 0.
    FrustumPoints slice = GetFrustumSlicePoints(frustum, 0.25f, 0.5f);
    EXPECT_THAT(slice[0], IsNear({-3, -3, 2}));
    EXPECT_THAT(slice[4], IsNear({-5, -5, 0}));
    Matrix4x4f flat;
    // Corners now get a w of 0, by which they cannot be divided; the result is zero instead.
    flat.m[15] = 0;
    EXPECT_EQ(GetFrustumPoints(flat)[5], Vector3f());
}

TEST(Frustum, BoundingSphereHoldsEveryCorner) {
    Matrix4x4f narrow, inverse;
    narrow.SetPerspective(20, 1.5f, 1, 50);
    Matrix4x4f::Invert(narrow, inverse);
    for (const FrustumPoints& frustum : {MakeFrustum(), GetFrustumPoints(inverse)}) {
        Sphere sphere = CalculateFrustumBoundingSphere(frustum);
        for (const Vector3f& corner : frustum) EXPECT_LT(Magnitude(corner - sphere.center), sphere.radius * 1.001f);
    }
    // All four points are 2 away from (1, 2, 3). The four further down lie in one plane and fix no
    // single sphere, so their radius is not finite.
    Sphere sphere = CalculateSphereFrom4Points({3, 2, 3}, {-1, 2, 3}, {1, 4, 3}, {1, 2, 5});
    EXPECT_THAT(sphere.center, IsNear({1, 2, 3}));
    EXPECT_FLOAT_EQ(sphere.radius, 2);
    EXPECT_FALSE(std::isfinite(CalculateSphereFrom4Points({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}).radius));
}

TEST(Frustum, PolygonsAreClipped) {
    const Vector3f triangle[] = {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}};
    PointList clipped, crossings;
    // A plane keeps the points where normal * point + distance is not negative, here 2 - x >= 0.
    // The edges to and from (4, 0, 0) cross it at (2, 0, 0) and (2, 2, 0), which replace that
    // corner.
    EXPECT_TRUE(ClipPolygonAgainstPlane(triangle, {{-1, 0, 0}, 2}, clipped, crossings)); // x <= 2
    EXPECT_EQ(clipped, (PointList{{2, 0, 0}, {2, 2, 0}, {0, 4, 0}, {0, 0, 0}}));
    EXPECT_EQ(crossings, (PointList{{2, 0, 0}, {2, 2, 0}}));
    clipped.clear();
    EXPECT_FALSE(ClipPolygonAgainstPlane(triangle, {{0, 0, 1}, -1}, clipped, crossings));
    // Both points are on the kept side, but two points make no polygon.
    EXPECT_FALSE(ClipPolygonAgainstPlane(std::span(triangle, 2), {{0, 0, 1}, 1}, clipped, crossings));
    EXPECT_TRUE(clipped.empty());
}

TEST(Frustum, ScreenBoundsOfALightStayOnTheScreen) {
    Matrix4x4f light; // shines from the origin along z, towards the camera and past it
    auto pyramid = GetSpotLightPyramidPoints(light, 8, 2);
    EXPECT_THAT(pyramid[3], IsNear({4, 4, 8}));
    std::vector<Vector3f> vertices;
    // Four side triangles join the tip to two neighbouring base corners; the remainder by 4 leads
    // from the last corner back to the first. The base follows as a polygon of four, and the
    // counts must keep this order.
    for (int i = 0; i < 4; ++i) vertices.insert(vertices.end(), {pyramid[0], pyramid[1 + i], pyramid[1 + (i + 1) % 4]});
    vertices.insert(vertices.end(), pyramid.begin() + 1, pyramid.end());
    const uint8_t counts[] = {3, 3, 3, 3, 4};
    MinMaxAABB bounds;
    // At z = 4 the light is 2 wide to each side and 1 away from the camera, which projects to 2,
    // so the bounds stop at the screen's edge.
    CalculateClippedScreenBounds(vertices, counts, {{0, 0, -1}, 4}, MakeViewProjection(), bounds); // the near plane
    EXPECT_EQ(bounds.min.x, -1);
    EXPECT_EQ(bounds.max.y, 1);
    bounds = {};
    // At z = 2 the half width is 1 and the distance 3, hence 1/3.
    CalculateClippedScreenBounds(vertices, counts, {{0, 0, -1}, 2}, MakeViewProjection(), bounds); // z <= 2
    EXPECT_NEAR(bounds.min.x, -1 / 3.f, 1e-5f);
    EXPECT_NEAR(bounds.max.y, 1 / 3.f, 1e-5f);
}

TEST(Frustum, CutToABoxAndExtrudedTowardsTheLight) {
    const FrustumPoints frustum = MakeFrustum();
    // The box lies completely in view: the result has each of its corners, and no point outside it.
    MinMaxAABB inside({-1, -2, -1}, {1, 2, 1});
    PointList points;
    ClipFrustumToBoxAndExtrude(frustum, {0, -1, 0}, inside, points);
    for (const Vector3f& corner : inside.GetVertices()) EXPECT_TRUE(Holds(points, corner));
    for (const Vector3f& point : points)
        EXPECT_TRUE((AABB{{}, {1.001f, 2.001f, 1.001f}}.IsInside(point))) << testing::PrintToString(point);

    // The box is higher than the view: shadow casters above the view count.
    MinMaxAABB tall({-1, -20, -1}, {1, 100, 1});
    points.clear();
    // The direction need not have length 1. At z = 1 the view ends at y = 4, and from there the
    // volume reaches against the light up to the box's top at 100. Nothing is added below the
    // view, so the corner at -20 is missing.
    ClipFrustumToBoxAndExtrude(frustum, {0, -2, 0}, tall, points);
    EXPECT_TRUE(Holds(points, {1, 4, 1}));
    EXPECT_TRUE(Holds(points, {1, 100, 1}));
    EXPECT_FALSE(Holds(points, {1, -20, 1}));

    points.clear();
    // At z = 0 the view reaches x = 5, far short of this box.
    ClipFrustumToBoxAndExtrude(frustum, {0, -1, 0}, {{20, 0, 0}, {30, 1, 1}}, points);
    EXPECT_TRUE(points.empty());
}
