#include "Platform/Tessellation/Tessellator.h"
#include "Runtime/Meshes/Polygons/Polygon2D.h"
#include "Runtime/Solver2D/Base/Geometry.h"
#include "Tests/Physics2D/BodiesTest.h"
#include "Tests/Support/Reports.h"
#include <gtest/gtest.h>
#include <random>

using namespace Tessellator;

static Vector2f ToVector(Point point) { return {point.x, point.y}; }

static int GetWindingNumber(const Contour& contour, Vector2f point) {
    int winding = 0;
    for (size_t i = 0; i < contour.size(); ++i) {
        const Vector2f a = ToVector(contour[i]) - point, b = ToVector(contour[(i + 1) % contour.size()]) - point;
        winding +=
            (a.y <= 0 && b.y > 0 && Solver2D::Cross(a, b) > 0) - (a.y > 0 && b.y <= 0 && Solver2D::Cross(a, b) < 0);
    }
    return winding;
}

TEST(Tessellation, ConvexPiecesCoverTheInsideOfAnyScribbleOnce) {
    std::mt19937 random(3);
    for (int round = 0; round < 200; ++round) {
        std::vector<Contour> contours(2, Contour(7));
        for (Contour& contour : contours)
            for (Point& point : contour) point = {float(random() % 10), float(random() % 10)}; // many coincide
        const WindingRule rule = round % 2 ? WindingRule::Odd : WindingRule::NonZero;
        const size_t most = round % 3 ? 8 : 3;
        const Result result = Tessellate(contours, rule, most);

        for (int probe = 0; probe < 50; ++probe) {
            const Vector2f point{random() % 9 + 0.3183f, random() % 9 + 0.5772f};
            const int winding = GetWindingNumber(contours[0], point) + GetWindingNumber(contours[1], point);
            int covering = 0;
            for (const Polygon& polygon : result.polygons) {
                ASSERT_LE(polygon.size(), most);
                int leftOf = 0, rightOf = 0; // an edge without a length counts for neither
                for (size_t i = 0; i < polygon.size(); ++i) {
                    const Vector2f from = ToVector(result.vertices[polygon[i]]);
                    const float side = Solver2D::Cross(
                        ToVector(result.vertices[polygon[(i + 1) % polygon.size()]]) - from, point - from);
                    leftOf += side > 1e-5f;
                    rightOf += side < -1e-5f;
                }
                covering += leftOf > 0 && rightOf == 0;
            }
            ASSERT_EQ(covering, rule == WindingRule::Odd ? winding & 1 : winding != 0) << round;
        }
    }
    const Contour broken[] = {{{0, 0}, {1, 0}, {0, std::nanf("")}}};
    EXPECT_TRUE(Tessellate(broken, WindingRule::Odd, 3).polygons.empty());
}

TEST(PolygonPaths, SettingAPathCreatesOnlyTheFirst) {
    Polygon2D polygon;
    const Polygon2D::Path square = polygon.GetPaths()[0];
    polygon.SetPathCount(0);
    polygon.SetPath(0, square);
    polygon.SetPath(1, square);
    polygon.SetPath(-1, square);
    EXPECT_EQ(polygon.GetPaths().size(), 1u);
    EXPECT_EQ(TakeReports(), std::vector<std::string>(2, "Failed setting path. Index is out of bounds."));
}

TEST_F(Bodies2D, PolygonsCoverWhatLiesInAnOddNumberOfPaths) {
    auto square = [](float low, float high) { return FieldValue{{low, low}, {high, low}, {high, high}, {low, high}}; };
    const FieldValue bowTie{{0, 0}, {4, 4}, {4, 0}, {0, 4}}, line{{0, 0}, {1, 1}}, tooFar{{0, 0}, {2e6, 0}, {0, 9}};
    const struct {
        std::vector<FieldValue> paths;
        float area;
    } cases[] = {{{square(0, 4), square(1, 3)}, 12}, {{square(0, 2), square(1, 3)}, 6}, {{bowTie}, 8},
                 {{line, square(0, 2)}, 0},          {{square(0, 2), line, tooFar}, 4}, {{}, 0}};
    for (const auto& [paths, area] : cases) {
        const Thing thing = Make({}, {{"PolygonCollider2D", {{"m_Poly.m_Paths", paths}}}});
        float sum = 0;
        for (const Solver2D::Fixture* piece : thing.Get<Collider2D>().GetFixtures())
            sum += piece->GetShape().ComputeMass(1).mass;
        EXPECT_NEAR(sum, area, 1e-4);
    }
    EXPECT_EQ(Make({}, {{"PolygonCollider2D"}}).Get<Collider2D>().GetFixtures().size(), 1u);
}
