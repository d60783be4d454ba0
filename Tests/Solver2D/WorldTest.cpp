#include "Runtime/Core/MemoryCounters.h"
#include "Tests/Solver2D/SolverScene.h"
#include <gtest/gtest.h>
#include <random>
#include <set>

namespace Solver2D {

struct World2D : testing::Test, SolverScene, ContactListener {
    std::string heard;
    World2D() { world.SetContactListener(*this); }
    void BeginContact(Contact&) override { heard += world.CreateBody({}) ? "unlocked " : "begin "; }
    void EndContact(Contact&) override { heard += "end "; }
};

TEST_F(World2D, MassIsGivenAndShapesOnlyDistributeIt) {
    EXPECT_FLOAT_EQ(AddBall({}, 2, 1).GetInertia(), 1);
    Body& offCenter = Add(MakeBox(2, 4, {3, 0}), {.type = BodyType::Dynamic, .mass = 6});
    EXPECT_FLOAT_EQ(offCenter.GetMass(), 6);
    EXPECT_NEAR(offCenter.GetWorldCenter().x, 3, 1e-5);
    EXPECT_NEAR(offCenter.GetInertia(), 6 * (4 + 16) / 12.f, 1e-3);
    offCenter.SetFixedRotation(true);
    EXPECT_EQ(offCenter.GetInertia(), 0);

    Body& sensor = Add(CircleShape(3, {1, 1}), {.type = BodyType::Dynamic, .mass = 5}, {.isSensor = true});
    EXPECT_EQ(sensor.GetInertia(), 1);
    EXPECT_EQ(sensor.GetWorldCenter(), Vec2());
    for (float far : {1e3f, 12345.f, 1e6f, 1e30f}) {
        const float inertia = Add(CircleShape(0.001f, {far, far}), {.type = BodyType::Dynamic}).GetInertia();
        EXPECT_TRUE(inertia > 0 && std::isfinite(inertia)) << far;
    }
}

TEST_F(World2D, ASensorReportsAMoveInTheSameStepAndStopsNothing) {
    world.gravity = {};
    Add(MakeBox(1, 1), {}, {.isSensor = true});
    Body& ball = AddBall({-1.5f, 0});
    ball.SetLinearVelocity({0.6f / kStep, 0});
    Step();
    EXPECT_EQ(heard, "begin ");
    Step(5);
    EXPECT_EQ(heard, "begin end ");
    EXPECT_NEAR(ball.GetPosition().x, 2.1f, 1e-4);
}

TEST_F(World2D, TakingTheFloorAwayEndsContactsAndWakes) {
    Body& floor = Add(MakeBox(9, 1), {});
    Body& box = AddBox({0, 1});
    Step(1, 0);
    EXPECT_EQ(heard, "begin ");
    EXPECT_EQ(box.GetPosition(), (Vec2{0, 1}));
    RunFor(2);
    ASSERT_FALSE(box.IsAwake());
    world.DestroyBody(floor);
    EXPECT_EQ(heard, "begin end ");
    EXPECT_TRUE(box.IsAwake());
    EXPECT_TRUE(box.GetContacts().empty());
}

TEST_F(World2D, AContactIsSolvedOnceAStepAlsoWhereABallCrossesFromCrateToCrate) {
    struct Watcher : ContactListener {
        std::set<const Contact*> solved; // in this step
        void PostSolve(Contact& contact, const ContactImpulse&) override {
            EXPECT_TRUE(solved.insert(&contact).second);
        }
    } watcher;
    world.SetContactListener(watcher);
    AddFloor();
    for (float x : {0.f, 1.015f}) AddBox({x, 0.5f});
    AddBall({0, 2}, 1, 0.2f).SetLinearVelocity({1, 0});
    for (int step = 0; step < 50; ++step, watcher.solved.clear()) Step();
}

TEST_F(World2D, TheDefaultFilterPutsGroupsBeforeMasks) {
    struct {
        Filter a, b;
        bool collides;
    } cases[] = {{{1, 1, -3}, {1, 1, -3}, false},
                 {{1, 0, 3}, {1, 0, 3}, true},
                 {{1, 2, 3}, {2, 1, -3}, true},
                 {{1, 2, 0}, {2, 2, 0}, false}};
    for (const auto& each : cases) {
        SolverScene scene;
        scene.Add(CircleShape(1), {}, {.filter = each.a});
        Body& body = scene.Add(CircleShape(1), {.type = BodyType::Kinematic}, {.filter = each.b});
        scene.Step();
        EXPECT_EQ(!body.GetContacts().empty(), each.collides);
    }
}

TEST(BroadPhase2D, FindsWhatASearchOfAllPairsFindsAndStaysBalanced) {
    struct Receiver {
        std::multiset<std::pair<int, int>> pairs;
        void AddPair(void* a, void* b) { pairs.insert(std::minmax(*static_cast<int*>(a), *static_cast<int*>(b))); }
    };
    std::mt19937 random(1);
    auto makeBox = [&](int i) {
        const Vec2 corner{i * 0.2f, float(random() % 100) / 10}; // in a row, which turns an unbalanced tree into a list
        return AABB{corner, corner + Vec2{1, 1}};
    };
    BroadPhase broadPhase;
    std::vector<int> ids(1000);
    for (int i = 0; i < 1000; ++i) ids[i] = broadPhase.CreateProxy(makeBox(i), &ids[i]);
    std::set<int> moved(ids.begin(), ids.end());

    for (int round = 0; round < 3; ++round) {
        Receiver found, expected;
        broadPhase.UpdatePairs(found);
        for (int& a : ids)
            for (int& b : ids)
                if (a < b && broadPhase.TestOverlap(a, b) && (moved.contains(a) || moved.contains(b)))
                    expected.AddPair(&a, &b);
        ASSERT_EQ(found.pairs, expected.pairs);
        EXPECT_LE(broadPhase.GetTree().GetHeight(), 16);

        moved.clear();
        for (int i = round; i < 1000; i += 5) {
            broadPhase.MoveProxy(ids[i], makeBox(i + 20 * (round + 1)), {0.1f, 0});
            if (i % 2) {
                broadPhase.DestroyProxy(ids[i]);
                ids[i] = broadPhase.CreateProxy(makeBox(i), &ids[i]);
            }
            moved.insert(ids[i]);
        }
    }
}

TEST(BroadPhase2D, AFatBoxReachesAhead) {
    DynamicTree tree;
    const int proxy = tree.CreateProxy({{0, 0}, {1, 1}}, nullptr);
    EXPECT_FALSE(tree.MoveProxy(proxy, {{0.05f, 0}, {1.05f, 1}}, {0.05f, 0}));
    EXPECT_TRUE(tree.MoveProxy(proxy, {{0.5f, 0}, {1.5f, 1}}, {0.5f, 0}));
    EXPECT_FLOAT_EQ(tree.GetFatAABB(proxy).lowerBound.x, 0.4f);
    EXPECT_FLOAT_EQ(tree.GetFatAABB(proxy).upperBound.x, 2.6f);
}

TEST_F(World2D, ARayIsClippedStoppedOrLeftAlone) {
    struct Caster : RayCastCallback {
        float (*answer)(float);
        std::vector<float> hits;
        float ReportFixture(Fixture&, Vec2 point, Vec2, float fraction) override {
            hits.push_back(point.x);
            return answer(fraction);
        }
    };
    for (float x : {6, 2, 8, 4}) AddBox({x, 0});
    auto cast = [&](float (*answer)(float)) {
        Caster caster;
        caster.answer = answer;
        world.RayCast(caster, {0, 0}, {10, 0});
        return caster.hits;
    };
    EXPECT_EQ(cast([](float) { return -1.f; }).size(), 4u);
    EXPECT_EQ(cast([](float) { return 0.f; }).size(), 1u);
    EXPECT_FLOAT_EQ(cast([](float fraction) { return fraction; }).back(), 1.5f);
}

TEST(Allocators2D, UseTheHeapOnlyForWhatDoesNotFit) {
    BlockAllocator blocks;
    void* first = blocks.Allocate(97);
    EXPECT_EQ(blocks.Allocate(128), static_cast<char*>(first) + 128);
    blocks.Free(first, 97);
    EXPECT_EQ(blocks.Allocate(100), first);
    EXPECT_EQ(blocks.Allocate(0), nullptr);

    const auto stack = std::make_unique<StackAllocator>();
    const long before = CountBlocks(MemLabel::Physics);
    void* whole = stack->Allocate(StackAllocator::kBufferSize);
    EXPECT_EQ(CountBlocks(MemLabel::Physics), before);
    void *beyond = stack->Allocate(1), *large = blocks.Allocate(641);
    EXPECT_EQ(CountBlocks(MemLabel::Physics), before + 2);
    blocks.Free(large, 641);
    stack->Free(beyond);
    stack->Free(whole);
    EXPECT_EQ(CountBlocks(MemLabel::Physics), before);
}

TEST_F(World2D, ASteadyStepTakesNothingFromTheHeap) {
    struct Watcher : ContactListener {
        long most = 0;
        void PostSolve(Contact&, const ContactImpulse&) override {
            most = std::max(most, CountBlocks(MemLabel::Physics));
        }
    } watcher; // it is called while all scratch memory is in use
    AddFloor();
    AddPyramid(12).SetSleepingAllowed(false);
    RunFor(2);
    world.SetContactListener(watcher);
    const long before = CountBlocks(MemLabel::Physics);
    RunFor(1);
    EXPECT_EQ(watcher.most, before);
}

} // namespace Solver2D
