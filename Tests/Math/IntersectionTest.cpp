/*
 * Checks box, plane, ray and segment geometry against answers worked out by hand, mostly around
 * one box at the origin. Boxes come in two forms, centre with half-size and lowest with highest
 * corner, so the first tests pin growing, merging and transforming across both. The later ones pin
 * which queries count mere contact as a hit, and what a query leaves in its output arguments when
 * it misses. Inputs are mostly small numbers whose results floats hold exactly, so a tolerance is
 * needed only for the rotated boxes.
 */
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/Math/Rotations.h"
#include <gtest/gtest.h>

namespace {
// Spans -1 to 1 on each axis, because the second vector is half the size.
constexpr AABB kUnit{{}, {1, 1, 1}};
constexpr float kInfinity = std::numeric_limits<float>::infinity();

void ExpectNear(const AABB& a, const AABB& b) {
    EXPECT_LT(Magnitude(a.center - b.center), 1e-5f);
    EXPECT_LT(Magnitude(a.extent - b.extent), 1e-5f);
}
} // namespace

TEST(Bounds, GrowAndMerge) {
    AABB box = kUnit;
    EXPECT_TRUE(box.IsInside({1, -1, 1}));
    EXPECT_FALSE(box.IsInside({1, -1.01f, 1}));
    // The far face stays where it was: x ran from -1 to 1 and now runs from -1 to 3, which makes
    // the centre 1 and the half-size 2.
    box.Encapsulate({3, 0, 0});
    EXPECT_EQ(box, (AABB{{1, 0, 0}, {2, 1, 1}}));
    // The default MinMaxAABB is empty and must change nothing when merged from either side. A box
    // of a single point, as in the merge with (3, 0, 0), is not empty.
    MinMaxAABB empty, unit(kUnit);
    EXPECT_TRUE(MinMaxAABB::Combine(empty, empty).IsEmpty());
    EXPECT_EQ(MinMaxAABB::Combine(empty, unit), unit);
    EXPECT_EQ(MinMaxAABB::Combine(unit, empty), unit);
    EXPECT_EQ(AABB(MinMaxAABB::Combine(unit, MinMaxAABB({3, 0, 0}, {3, 0, 0}))), box);
    // The second box has its corners swapped and still counts in full. Taking just the smaller
    // minimum and the larger maximum would leave a point at 0.
    EXPECT_EQ(MinMaxAABB::Combine(MinMaxAABB({0, 0, 0}, {0, 0, 0}), MinMaxAABB({1, 1, 1}, {-1, -1, -1})), unit);
    // The two box types number their corners differently, so an index into one list must not be
    // used with the other.
    EXPECT_EQ(kUnit.GetVertices()[3], (Vector3f{1, 1, -1}));
    EXPECT_EQ(unit.GetVertices()[3], (Vector3f{-1, 1, -1}));
    EXPECT_EQ(unit.GetVertices()[6], (Vector3f{1, 1, 1}));
}

TEST(Bounds, Transform) {
    Quaternionf eighth = EulerToQuaternion({0, 0, 3.1415927f / 4});
    Matrix4x4f matrix;
    matrix.SetTR({5, 0, 0}, eighth);
    // An eighth of a turn stands the square on its corner, so its half-size grows from 1 to half
    // the diagonal, the root of 2. On z, the axis of the turn, nothing changes.
    AABB box{{0, 0, 2}, {1, 1, 0}}, turned{{5, 0, 2}, {std::sqrt(2.f), std::sqrt(2.f), 0}};
    ExpectNear(TransformAABB(box, matrix), turned);
    ExpectNear(TransformAABBByCorners(box, matrix), turned);
    ExpectNear(TransformAABBByTR(box, {5, 0, 0}, eighth), turned);
    Matrix4x4f inverse;
    Matrix4x4f::InvertAffine(matrix, inverse);
    // Turning back does not restore the first box: the bounds of the bounds have half-size 2, not
    // 1. Hence the comparison with the inverse matrix.
    ExpectNear(InverseTransformAABBByTR(turned, {5, 0, 0}, eighth), TransformAABB(turned, inverse));
}

TEST(Intersection, OfBoxes) {
    AABB touching{{2, 0, 0}, {1, 1, 1}};
    EXPECT_FALSE(IntersectAABBAABB(kUnit, touching));
    EXPECT_TRUE(IntersectAABBAABBInclusive(kUnit, touching));
    EXPECT_TRUE(IntersectAABBAABB(kUnit, {{1.9f, 0, 0}, {1, 1, 1}}));
    EXPECT_FALSE(IntersectAABBAABBInclusive(kUnit, {{0, 0, -2.1f}, {1, 1, 1}}));
    EXPECT_EQ(CalculateSqrDistanceToAABB({0, 0.5f, 0}, kUnit), 0);
    // The nearest point of the box is (-1, 0, 1), so the result is 2 * 2 + 1 * 1.
    EXPECT_EQ(CalculateSqrDistanceToAABB({-3, 0, 2}, kUnit), 5);
    EXPECT_FALSE(IntersectAABBSphere(kUnit, {{3, 0, 0}, 2}));
    EXPECT_TRUE(IntersectAABBSphere(kUnit, {{3, 0, 0}, 2.1f}));
}

TEST(Intersection, OfBoxesAndPlanes) {
    const Plane planes[] = {{{1, 0, 0}, 0}, {{0, 1, 0}, -1}, {{0, 0, 1}, -2}}; // x >= 0, y >= 1, z >= 2
    EXPECT_TRUE(IntersectAABBPlanes(kUnit, std::span(planes, 2)));
    EXPECT_FALSE(IntersectAABBPlanes(kUnit, planes));
    // Bit i of the mask selects plane i: 3 tests the first two planes, 4 only the third, and 0
    // none, so nothing can reject the box.
    EXPECT_TRUE(IntersectAABBPlanesMasked(kUnit, planes, 3));
    EXPECT_FALSE(IntersectAABBPlanesMasked(kUnit, planes, 4));
    EXPECT_TRUE(IntersectAABBPlanesMasked(kUnit, planes, 0));
    // The point lies 5, 1 and 2 behind the planes, and the smallest of these counts. Without
    // planes the result is 0.
    EXPECT_EQ(DistanceBehindNearestPlane({-5, 0, 0}, planes), 1);
    EXPECT_EQ(DistanceBehindNearestPlane({1, 1, 2}, planes), 0);
    EXPECT_EQ(DistanceBehindNearestPlane({-5, 0, 0}, {}), 0);
}

TEST(Intersection, OfRaysAndBoxes) {
    struct Case {
        Ray ray;
        bool hits;
        float enter = 0, exit = 0;
    };
    // A slab test that divides by a zero component gets an infinity, or NaN when the ray starts
    // level with a face. The cases on a side and an edge, one with -0, cover that.
    for (auto& [ray, hits, enter, exit] : {
             // Enter and exit count multiples of the direction, which need not have length 1: from
             // -3 to the faces at -1 and 1 in steps of 2 takes 1 and 2. A ray that starts inside
             // has a negative enter.
             Case{{{-3, 0, 0}, {2, 0, 0}}, true, 1, 2},
             Case{{{0, 0, 0}, {0, 0, 1}}, true, -1, 1},
             Case{{{-3, 0, 0}, {-1, 0, 0}}, false},
             Case{{{-3, 2, 0}, {1, 0, 0}}, false},
             Case{{{-3, 1, 0}, {1, 0, 0}}, true, 2, 4},     // runs within a side
             Case{{{-3, -1, 1}, {1, -0.f, 0}}, true, 2, 4}, // runs along an edge
             Case{{{-3, 0, 0}, {1, 1, 0}}, false},
             Case{{{0, 0, 0}, {0, 0, 0}}, true, -kInfinity, kInfinity},
         }) {
        // A miss must leave both outputs as they were, which the 7 reveals.
        float in = 7, out = 7;
        EXPECT_EQ(IntersectRayAABB(ray, kUnit, in, out), hits) << testing::PrintToString(ray);
        EXPECT_EQ(in, hits ? enter : 7);
        EXPECT_EQ(out, hits ? exit : 7);
    }
}

TEST(Intersection, OfRaysWithTrianglesAndPlanes) {
    const Vector3f a{0, 0, 0}, b{4, 0, 0}, c{0, 3, 0};
    float t = 7;
    EXPECT_TRUE(IntersectRayTriangle({{1, 1, -2}, {0, 0, 1}}, a, b, c, t));
    EXPECT_EQ(t, 2);
    EXPECT_TRUE(IntersectRayTriangle({{1, 1, 2}, {0, 0, -1}}, a, b, c)); // from the other side
    EXPECT_FALSE(IntersectRayTriangle({{1, 1, 2}, {0, 0, 1}}, a, b, c)); // behind the origin
    EXPECT_FALSE(IntersectRayTriangle({{3, 3, -2}, {0, 0, 1}}, a, b, c));
    // Rises so slowly that it is nearly parallel to the triangle, and meets its plane only at the
    // start, outside the triangle.
    EXPECT_FALSE(IntersectRayTriangle({{-1, 1, 0}, {1, 0, 1e-8f}}, a, b, c));
    EXPECT_EQ(TriangleArea3D(a, b, c), 6);

    const Plane plane{{0, 1, 0}, -2}; // y = 2
    EXPECT_TRUE(IntersectRayPlane({{}, {0, 1, 0}}, plane, t));
    EXPECT_EQ(t, 2);
    // Unlike the box test, a miss may still write t: a plane behind the ray stores its negative
    // distance. The parallel ray below leaves t alone.
    EXPECT_FALSE(IntersectRayPlane({{}, {0, -1, 0}}, plane, t));
    EXPECT_EQ(t, -2);
    EXPECT_FALSE(IntersectRayPlane({{}, {1, 0, 0}}, plane, t));
    EXPECT_EQ(t, -2);
    Vector3f point;
    EXPECT_TRUE(IntersectSegmentPlane({0, 0, 0}, {4, 4, 0}, plane, point));
    EXPECT_EQ(point, (Vector3f{2, 2, 0}));
    EXPECT_TRUE(IntersectSegmentPlane({1, 2, 0}, {4, 4, 0}, plane, point)); // starts on the plane
    EXPECT_EQ(point, (Vector3f{1, 2, 0}));
    EXPECT_FALSE(IntersectSegmentPlane({0, 0, 0}, {4, 1, 0}, plane, point));
}

TEST(Intersection, AnyOfManyBoxes) {
    const AABB boxes[] = {{{5, 0, 0}, {1, 1, 1}}, {{0, 0, 3}, {1, 1, 1}}};
    EXPECT_TRUE(IntersectAnyAABB({{-1, -1, 0}, {1, 1, 2}}, boxes)); // touches the second box
    EXPECT_FALSE(IntersectAnyAABB({{-1, -1, 0}, {1, 1, 1.5f}}, boxes));
    // The ends of a segment come in no particular order, as y falls from 5 to 2 here, so both ends
    // must count for the minimum and the maximum.
    const LineSegment segments[] = {{{1, 5, 0}, {0, 2, 0}}, {{-1, 3, 7}, {0, 4, 0}}};
    EXPECT_EQ(ComputeSegmentBounds(segments), MinMaxAABB({-1, 2, 0}, {1, 5, 7}));
    EXPECT_TRUE(ComputeSegmentBounds({}).IsEmpty());
}
