#include "Platform/Physics/Scene.h"
#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Tests/Physics/PhysicsTest.h"
#include <thread>

using Queries = PhysicsTest;

TEST_F(Queries, RaysMeetPrimitivesExactly) {
    Add<BoxCollider>(Place({0, 0, 0}), {{"m_Size", {2, 1, 0}}}); // flat, as widgets are
    Add<SphereCollider>(Place({10, 0, 0}));
    Add<CapsuleCollider>(Place({20, 0, 0}), {{"m_Height", 3}});
    struct Case {
        Vector3f origin, direction;
        float distance; // 0 for a miss
        Vector3f normal = {};
    };
    const Case cases[] = {{{0.999f, 0.499f, -5}, {0, 0, 1}, 5, {0, 0, -1}},
                          {{1.001f, 0, -5}, {0, 0, 1}, 0},
                          {{-3, 0, 4}, {3, 0, -4}, 5, {0, 0, 1}},
                          {{0, 0, 1}, {0, 0, 1}, 0},
                          {{10.3f, 0, -1000}, {0, 0, 1}, 999.6f, {0.6f, 0, -0.8f}},
                          {{10, 0.1f, 0}, {0, 0, 1}, 0}, // from inside
                          {{20, 0.9f, -5}, {0, 0, 1}, 4.5f, {0, 0, -1}},
                          {{20, 1.3f, -5}, {0, 0, 1}, 4.6f, {0, 0.6f, -0.8f}},
                          {{20, -5, 0}, {0, 1, 0}, 3.5f, {0, -1, 0}},
                          {{20, 0, 0}, {0, 1, 0}, 0}};
    for (const Case& each : cases) {
        SCOPED_TRACE(&each - cases);
        const RaycastHitRecord hit = Cast(each.origin, each.direction);
        EXPECT_EQ(hit.collider != nullptr, each.distance > 0);
        EXPECT_NEAR(hit.distance, each.distance, 0.001f);
        EXPECT_THAT(hit.normal, IsNear(each.normal, 0.001f));
    }
}

TEST_F(Queries, RaysMeetTheGroundBetweenItsTiles) {
    constexpr float kSize = 0.8f; // rounding parts some of its multiples
    for (float i = 0; i < 10; ++i) Add<BoxCollider>(Place({0, 0, kSize * i}), {{"m_Size", {kSize, 0, kSize}}});
    for (float i = 1; i < 10; ++i) EXPECT_TRUE(Cast({0, 1, kSize * i - kSize / 2}, {0, -1, 0}).collider) << i;
}

TEST_F(Queries, RaysSeeShapesThatJustMovedAndFilterThem) {
    std::vector<Collider*> row;
    for (int i = 0; i < 200; ++i) row.push_back(&Add<BoxCollider>(Place({0, 0, 2.0f * float(i + 1)})));
    Rigidbody& body = AddBody<SphereCollider>({50, 0, 0});
    EXPECT_EQ(Cast({}, {0, 0, 1}).collider, row[0]);
    EXPECT_FALSE(Cast({}, {0, 0, 1}, ~0u, 1.4f).collider);
    EXPECT_FALSE(Cast({}, {0, 0, 1}, 0).collider);
    row[0]->GetGameObject()->SetLayer(5);
    TransformOf(*row[1]).SetPosition({0, 30, 0});
    EXPECT_EQ(Cast({}, {0, 0, 1}, ~(1u << 5)).collider, row[2]);
    EXPECT_EQ(Cast({}, {0, 1, 0}).collider, row[1]);
    TransformOf(body).SetPosition({0, 0, 0.8f});
    EXPECT_EQ(Cast({}, {0, 0, 1}).collider->GetRigidbody(), &body);

    row[2]->SetIsTrigger(true);
    Set(GetPhysicsManager(), {{"m_RaycastsHitTriggers", false}});
    row[3]->SetIsTrigger(true); // only this one is hidden
    EXPECT_EQ(GetPhysicsManager().RaycastAll({{}, {0, 0, 1}}, ~0u, kInfinite).size(), 199u);

    EXPECT_FALSE(Cast({}, {0, 0, 1}, ~0u, 0).collider);
    EXPECT_FALSE(Cast({kNotANumber, 0, 0}, {0, 0, 1}).collider);
    EXPECT_EQ(TakeReports().size(), 2u);
}

TEST_F(Queries, ParticlesOnManyThreadsPassTriggersAndStopAtTheNearest) {
    Collider& ground = AddGround();
    Rigidbody& crate = AddBody<BoxCollider>({0, 2, 0});
    Add<BoxCollider>(Place({0, 4, 0}), {{"m_IsTrigger", true}});
    const IRaycast::Segment segments[] = {
        {0, {0, 9, 0}, {0, 8, 0}}, {0, {0, 9, 0}, {0, -1, 0}}, {0, {5, 0, 0}, {5, 0, 0}}, {0, {5, 1, 0}, {5, -1, 0}}};
    auto work = [&](bool staticOnly) {
        for (int i = 0; i < 200; ++i) {
            IRaycast::SegmentHit hits[4];
            ASSERT_EQ(GetIRaycast()->BatchIntersect(segments, hits, ~0u, staticOnly), 2u);
            EXPECT_EQ(hits[0].segmentIndex, 1u);
            EXPECT_THAT(hits[0].hit.point, IsNear({0, staticOnly ? 0 : 2.5f, 0}));
            EXPECT_EQ(hits[0].hit.bodyInstanceID, staticOnly ? ground.GetInstanceID() : crate.GetInstanceID());
            EXPECT_EQ(hits[1].hit.colliderInstanceID, ground.GetInstanceID());
        }
    };
    std::jthread first(work, false), second(work, true);
}

TEST_F(Queries, ParticlesHitEachOfManyColliders) {
    std::vector<IRaycast::Segment> segments;
    for (int i = 0; i < 300; ++i) {
        const float x = 2 * float(i);
        Add<BoxCollider>(Place({x, 0, 0}));
        segments.push_back({0, {x, 2, 0}, {x, -2, 0}});
    }
    std::vector<IRaycast::SegmentHit> hits(segments.size());
    ASSERT_EQ(GetIRaycast()->BatchIntersect(segments, hits.data(), ~0u, true), 300u);
    EXPECT_THAT(hits.back().hit.point, IsNear({598, 0.5f, 0}));
}

TEST_F(Queries, CapsulesSweepAndLeaveShapes) {
    Collider& ground = AddGround();
    Collider& step = Add<BoxCollider>(Place({5, -0.3f, 0})); // 0.2 high
    const PhysicsKit::Scene& scene = *GetPhysicsScene();
    PhysicsKit::Hit hit;
    ASSERT_TRUE(scene.SweepClosestShape({{0, 3, 0}, {0, 4, 0}, 0.5f}, {0, -1, 0}, 10, {}, hit));
    EXPECT_NEAR(hit.distance, 2.5f, 0.001f);
    EXPECT_THAT(FromKit(hit.normal), IsNear({0, 1, 0}, 0.001f));

    // Standing on the ground, it passes along it and meets the step's edge.
    const PhysicsKit::Capsule standing{{0, 0.5f, 0}, {0, 1.5f, 0}, 0.5f};
    ASSERT_TRUE(scene.SweepClosestShape(standing, {1, 0, 0}, 10, {}, hit));
    EXPECT_EQ(GetColliderOf(*hit.shape), &step);
    EXPECT_NEAR(hit.distance, 4.5f - 0.4f, 0.002f);
    EXPECT_THAT(FromKit(hit.normal), IsNear({-0.8f, 0.6f, 0}, 0.01f));
    EXPECT_FALSE(scene.SweepClosestShape(standing, {0, 1, 0}, 10, {}, hit));

    for (float top : {0.3f, 1.3f}) { // a sphere, and a capsule
        PhysicsKit::Penetration overlap;
        ASSERT_TRUE(ground.GetShape()->FindPenetration({{0, 0.3f, 0}, {0, top, 0}, 0.5f}, overlap));
        EXPECT_NEAR(overlap.depth, 0.2f, 0.001f);
        EXPECT_THAT(FromKit(overlap.normal), IsNear({0, 1, 0}, 0.001f));
        EXPECT_FALSE(step.GetShape()->FindPenetration({{0, 0.3f, 0}, {0, top, 0}, 0.5f}, overlap));
    }

    const Collider& carpet = Add<BoxCollider>(Place({20, 0, 0}), {{"m_Size", {4, 0, 4}}});
    PhysicsKit::Penetration overlap; // its axis leans, and passes through the carpet
    ASSERT_TRUE(carpet.GetShape()->FindPenetration({{19.75f, -0.8f, 0}, {20.25f, 1.2f, 0}, 0.5f}, overlap));
    EXPECT_NEAR(overlap.depth, 1.3f, 0.001f);
    EXPECT_THAT(FromKit(overlap.normal), IsNear({0, 1, 0}));
}
