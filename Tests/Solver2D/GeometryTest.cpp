#include "Runtime/Solver2D/Collision/Collide.h"
#include "Runtime/Solver2D/Collision/TimeOfImpact.h"
#include "Runtime/Solver2D/Shapes/ChainShape.h"
#include "Tests/Solver2D/SolverScene.h"
#include <gtest/gtest.h>
#include <random>

namespace Solver2D {

TEST(Shapes2D, APolygonIsTheWeldedHullOfItsPoints) {
    const float nan = std::nanf("");
    const struct {
        std::vector<Vec2> points;
        int count; // 0 if they make no polygon
    } cases[] = {
        {{{0, 0}, {0, 3}, {3, 3}, {3, 0}}, 4},
        {{{0, 0}, {3, 0}, {1, 1}, {0, 3}, {1.5f, 0}}, 3},
        {{{0, 0}, {3, 0}, {0.04f, 3}, {0, 3}}, 3},
        {{{0, 0}, {3, 0}, {0.06f, 3}, {0, 3}}, 4},
        {{{0, 3.075f}, {4, 3.075f}, {4, 3.125f}, {0, 3.125f}}, 4}, // 5 cm thick, less a rounding error
        {{{0, 0}, {1, 1}, {2, 2}}, 0},
        {{{0, 0}, {1, 0}}, 0},
        {{{0, 0}, {1, 0}, {nan, 1}, {0, 1}}, 0},
        {{{9000, 9000}, {9001, 9000}, {9001, 9001}}, 3},
        // Three of these are nearly in a row.
        {{{14.3692017f, 1.70549965f},
          {14.3692017f, -4.38440037f},
          {18.9366264f, -2.86192536f},
          {15.8916769f, 0.183024406f}},
         4},
    };
    for (const auto& [points, count] : cases) {
        ASSERT_EQ(IsValidPolygonShape(points), count > 0) << &points - &cases[0].points;
        PolygonShape polygon;
        polygon.Set(points);
        if (count == 0) continue;
        EXPECT_EQ(polygon.count, count);
        EXPECT_GT(polygon.ComputeMass(1).mass, 0);
        EXPECT_TRUE(polygon.TestPoint({}, polygon.centroid));
    }
}

TEST(Shapes2D, RaysHitFromOutsideWithANormalThatFacesThem) {
    const CircleShape circle(1);
    const PolygonShape box = MakeBox(2, 2);
    const EdgeShape edge({-1, 1}, {1, 1}), reversed({1, 1}, {-1, 1});
    const Transform transform{{10, 0}, Rot(pi / 2)};
    for (const Shape* shape : std::initializer_list<const Shape*>{&circle, &box, &edge, &reversed}) {
        RayCastOutput hit;
        ASSERT_TRUE(shape->RayCast(hit, {{0, 0}, {20, 0}}, transform, 0));
        EXPECT_NEAR(hit.fraction, 0.45f, 1e-5);
        EXPECT_NEAR(hit.normal.x, -1, 1e-5);
        EXPECT_FALSE(shape->RayCast(hit, {{0, 0}, {20, 0}, 0.4f}, transform, 0));
        EXPECT_FALSE(shape->RayCast(hit, {{10, 0}, {20, 0}}, transform, 0));
        EXPECT_FALSE(shape->RayCast(hit, {{0, 2}, {20, 2}}, transform, 0));
    }
}

/// Checks separating axes and Voronoi regions against GJK, which shares no code with them.
TEST(Collision2D, ManifoldsAgreeWithDistances) {
    std::mt19937 random(2);
    auto next = [&] { return float(random() % 4001) / 1000 - 2; };
    const CircleShape circle(0.6f, {0.2f, 0});
    const EdgeShape edge({-1, 0}, {1, 0.3f});
    const PolygonShape box = MakeBox(1, 2, {0.1f, 0.2f});
    const Shape* pairs[][2] = {{&circle, &circle}, {&box, &circle}, {&edge, &circle}, {&box, &box}, {&edge, &box}};
    for (int i = 0; i < 10000; ++i) {
        const Transform a{{next(), next()}, Rot(2 * next())}, b{{next(), next()}, Rot(2 * next())};
        Manifold manifold;
        switch (i % 5) {
        case 0: CollideCircles(manifold, circle, a, circle, b); break;
        case 1: CollidePolygonAndCircle(manifold, box, a, circle, b); break;
        case 2: CollideEdgeAndCircle(manifold, edge, a, circle, b); break;
        case 3: CollidePolygons(manifold, box, a, box, b); break;
        case 4: CollideEdgeAndPolygon(manifold, edge, a, box, b, edge.radius); break;
        }
        const auto [shapeA, shapeB] = pairs[i % 5];
        DistanceProxy proxyA, proxyB;
        proxyA.Set(*shapeA, 0);
        proxyB.Set(*shapeB, 0);
        SimplexCache cache;
        const DistanceOutput cores = Distance(cache, {proxyA, proxyB, a, b, false});
        const float gap = cores.distance - shapeA->radius - shapeB->radius;
        if (gap > 0.02f) {
            ASSERT_EQ(manifold.pointCount, 0) << i;
        } else if (gap < -0.019f) {
            ASSERT_GT(manifold.pointCount, 0) << i;
            WorldManifold world;
            world.Initialize(manifold, a, shapeA->radius, b, shapeB->radius);
            if (cores.distance < 0.01f) continue;
            const bool meetsCorner = i % 5 == 1 && world.separations[0] > gap + box.radius / 2; // which has no skin
            ASSERT_NEAR(world.separations[0], meetsCorner ? gap + box.radius : gap, 1e-4) << i;
            ASSERT_GT(Dot(world.normal, Normalized(cores.pointB - cores.pointA)), 0.999f) << i;
        }
    }
}

TEST(Collision2D, TheTimeOfImpactLeavesSkinsOverlappingALittle) {
    TOIInput input;
    input.proxyA.Set(CircleShape(0.5f), 0);
    input.proxyB = input.proxyA;
    input.sweepA = {{}, {-10, 0}, {10, 0}};
    const TOIOutput impact = TimeOfImpact(input);
    EXPECT_EQ(impact.state, TOIOutput::kTouching);
    EXPECT_NEAR(10 - 20 * impact.t, 0.985f, 0.00125);
    input.sweepA = {{}, {-10, 2}, {10, 2}};
    EXPECT_EQ(TimeOfImpact(input).state, TOIOutput::kSeparated);
    input.sweepA = {{}, {0, 0}, {10, 0}};
    EXPECT_EQ(TimeOfImpact(input).state, TOIOutput::kOverlapped);
}

} // namespace Solver2D
