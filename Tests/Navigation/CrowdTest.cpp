// The crowd, without a game object.
#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Threads/JobScheduler.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/TestNavMeshes.h"
#include <gmock/gmock.h>

using namespace Nav;
using testing::ElementsAre;

namespace {
struct TestCrowd : TestNavMesh {
    explicit TestCrowd(const NavMeshPlan& plan) : TestNavMesh(plan) { crowd.attachNavMesh(mesh, 1); }

    int Send(const Vector3f& from, const Vector3f& to, const AgentParameters& parameters = {}) {
        const int index = crowd.admitAgent(from, parameters);
        crowd.requestDestination(index, crowd.findNearest(index, to));
        return index;
    }
    void Run(int frames, JobScheduler* jobs = nullptr) {
        for (int i = 0; i < frames; ++i) crowd.update(context, 0.02f, jobs);
    }
    const Vector3f& PositionOf(int index) const { return crowd.agent(index).position; }

    AgentCrowd crowd{4, 100};
    Context context;
};

NavMeshPlan Field(int size) { return PlanFromMap({size_t(size), std::string(size, '.')}); }
} // namespace

TEST(Crowd, AnAgentWalksThroughAMazeAndStopsOnItsGoal) {
    TestCrowd world(PlanFromMap({"......", "#####.", "......", ".#####", "......"}));
    const Vector3f goal{11, 0, 9};
    const int agent = world.Send({1, 0, 1}, goal);
    for (int frame = 0; frame < 900; ++frame) {
        world.Run(1);
        ASSERT_TRUE(world.At(world.PositionOf(agent)).handle);
    }
    EXPECT_EQ(world.PositionOf(agent), goal);
    EXPECT_EQ(world.crowd.remainingDistance(agent), 0);
    EXPECT_EQ(world.crowd.agent(agent).velocity, Vector3f());
}

TEST(Crowd, AnAgentKeepsToTheBridgeWhereWaterIsCostly) {
    TestCrowd world(PlanFromMap({"............", "33333333333.", "............"}));
    const Vector3f goal{1, 0, 5};
    const int agent = world.Send({1, 0, 1}, goal);
    world.crowd.setAreaCosts(agent, std::array{1.f, 1.f, 1.f, 100.f});
    for (int frame = 0; frame < 800; ++frame) {
        world.Run(1);
        const Vector3f& position = world.PositionOf(agent);
        ASSERT_TRUE(position.z < 2.1f || position.z > 3.9f || position.x > 21.9f) << position.x;
    }
    EXPECT_EQ(world.PositionOf(agent), goal);
}

TEST(Crowd, ASlowAgentGetsRoundACorner) {
    TestCrowd world(PlanFromMap({"...", ".##", "..."}));
    const Vector3f goal{2.3f, 0, 4.1f};
    const int agent = world.Send({2.3f, 0, 1.9f}, goal, {.maxSpeed = 0.1f});
    world.Run(1800);
    EXPECT_LT(distance(world.PositionOf(agent), goal), 0.1f);
}

TEST(Crowd, AnAgentWalksAlongABorderFromWhereItWasSet) {
    for (float z = 2; z < 24; z += 2) {
        TestCrowd world(Field(12));
        const Vector3f start{2, 0, z}, goal{22, 0, z};
        const int agent = world.crowd.admitAgent({12, 0, 7}, {.maxSpeed = 4});
        world.crowd.warpAgent(agent, start);
        world.crowd.requestDestination(agent, world.crowd.findNearest(agent, goal));
        for (int frame = 0; frame < 240; ++frame) world.crowd.update(world.context, 0.033f, nullptr);
        EXPECT_EQ(world.PositionOf(agent), goal);
    }
}

TEST(Crowd, AgentsPassEachOtherAndTheLessImportantGivesWay) {
    for (int importance : {0, 10}) {
        TestCrowd world(Field(8));
        const Vector3f west{1, 0, 7}, east{15, 0, 7};
        const int first = world.Send(west, east, {.importance = importance}), second = world.Send(east, west);
        float closest = FLT_MAX, swerve = 0;
        for (int frame = 0; frame < 400; ++frame) {
            world.Run(1);
            closest = std::min(closest, distance(world.PositionOf(first), world.PositionOf(second)));
            swerve = std::max(swerve, std::abs(world.PositionOf(first).z - 7));
        }
        EXPECT_GT(closest, 0.9f);
        EXPECT_EQ(swerve > 0.1f, importance == 0);
        EXPECT_EQ(world.PositionOf(first), east);
        EXPECT_EQ(world.PositionOf(second), west);
    }
}

/// Two rooms of 10 m with a wall between them.
static NavMeshPlan Doorway(float width) {
    const float near = 5 - width / 2, far = 5 + width / 2;
    NavMeshPlan plan;
    plan.tileSize = 32;
    for (float x : {0.f, 11.f}) {
        plan.AddRectangle({x, 0, 0}, 10, near);
        plan.AddRectangle({x, 0, near}, 10, width);
        plan.AddRectangle({x, 0, far}, 10, 10 - far);
    }
    plan.AddRectangle({10, 0, near}, 1, width);
    return plan;
}

TEST(Crowd, AFastAgentGetsThroughANarrowDoorway) {
    TestCrowd world(Doorway(0.1f));
    const Vector3f goal{12, 0, 1};
    const int agent = world.Send({9.9f, 0, 9.5f}, goal, {.maxSpeed = 6});
    world.Run(500);
    EXPECT_LT(distance(world.PositionOf(agent), goal), 0.1f);
}

TEST(Crowd, ALoneAgentKeepsItsPaceThroughADoorway) {
    TestCrowd world(Doorway(0.1f));
    const int agent = world.Send({1, 0, 9}, {20, 0, 5});
    world.Run(50);
    for (int frame = 0; frame < 200; ++frame) {
        world.Run(1);
        ASSERT_GT(Magnitude(world.crowd.agent(agent).velocity), 3);
    }
}

TEST(Crowd, EqualsDoNotBlockADoorwayForGood) {
    const Vector3f west{1, 0, 5}, east{20, 0, 5};
    const std::vector<std::pair<Vector3f, Vector3f>> cases[] = {
        {{{9.6f, 0, 5.7f}, {16.3f, 0, 6.3f}}, {{10.8f, 0, 5.2f}, {1.6f, 0, 8.9f}}, {{9.8f, 0, 4.4f}, {15.4f, 0, 2.4f}}},
        {{west, east}, {east, west}}, // they see their goals
    };
    for (const auto& ways : cases) {
        TestCrowd world(Doorway(0.5f));
        for (const auto& [from, goal] : ways) world.Send(from, goal);
        world.Run(1000);
        for (int agent = 0; agent < int(ways.size()); ++agent)
            EXPECT_LT(distance(world.PositionOf(agent), ways[agent].second), 0.1f) << agent << " of " << ways.size();
    }
}

TEST(Crowd, OneThatStandsInACorridorMakesWayEvenIfTheOtherHasArrivedBefore) {
    NavMeshPlan corridor; // a single polygon, so that no path is sought
    corridor.tileSize = 32;
    corridor.AddRectangle({0, 0, 0}, 20, 1);
    const Vector3f west{2, 0, 0.5f}, east{18, 0, 0.5f};
    for (const bool isTeleported : {false, true}) {
        TestCrowd world(corridor);
        const int standing = world.Send({12, 0, 0.5f}, {10, 0, 0.5f});
        const int walker = world.Send(isTeleported ? east : west, isTeleported ? east : west);
        world.Run(100);
        if (isTeleported)
            world.crowd.warpAgent(walker, west);
        else
            world.crowd.shiftDestination(walker, world.At(east));
        world.Run(500);
        EXPECT_LT(distance(world.PositionOf(walker), east), 0.1f) << isTeleported;
        EXPECT_GT(distance(world.PositionOf(standing), east), 0.9f);
    }
}

TEST(Crowd, SoldiersThatStandInTheWayLetOthersIntoTheirPlaces) {
    TestCrowd world(Field(8));
    const auto placeOf = [](float x, int soldier) {
        return Vector3f{x + 1.2f * float(soldier % 4), 0, 5 + 1.2f * float(soldier / 4)};
    };
    for (int soldier = 0; soldier < 16; ++soldier) world.Send(placeOf(2, soldier), placeOf(9, (soldier + 6) % 16));
    world.Run(1500);
    for (int soldier = 0; soldier < 16; ++soldier)
        EXPECT_LT(distance(world.PositionOf(soldier), placeOf(9, (soldier + 6) % 16)), 0.1f) << soldier;
}

TEST(Crowd, AFastAgentPushesSmallOnesAlong) {
    TestCrowd world(Field(8));
    const int large =
        world.Send({2, 0, 8}, {14, 0, 8}, {.radius = 1, .maxAcceleration = 20, .maxSpeed = 8, .importance = 1});
    const int small = world.crowd.admitAgent({8, 0, 8.1f}, {.radius = 0.15f});
    for (int frame = 0; frame < 150; ++frame) {
        world.Run(1);
        ASSERT_GT(distance(world.PositionOf(large), world.PositionOf(small)), 1.1f) << frame;
    }
}

TEST(Crowd, AnAgentSteersAroundAnObstacle) {
    TestCrowd world(Field(8));
    const int obstacle = world.crowd.takeObstacleSlot();
    world.crowd.setObstaclePosition(obstacle, {8, 0, 7});
    world.crowd.setObstacleSize(obstacle, 1, 2);
    const int agent = world.Send({1, 0, 7}, {15, 0, 7});
    for (int frame = 0; frame < 500; ++frame) {
        world.Run(1);
        ASSERT_GT(distance(world.PositionOf(agent), {8, 0, 7}), 1.4f);
    }
    EXPECT_EQ(world.PositionOf(agent), (Vector3f{15, 0, 7}));
}

TEST(Crowd, AConnectorTakesOneAtATime) {
    NavMeshPlan plan = PlanFromMap({"..###..", "..###.."});
    plan.connectors = {{{3.5f, 0, 2}, {10.5f, 0, 2}}};
    TestCrowd world(plan);
    const int a = world.Send({1, 0, 1}, {13, 0, 0.5f}), b = world.Send({1, 0, 3}, {13, 0, 3.5f});
    bool hasWaited = false;
    for (int frame = 0; frame < 400; ++frame) {
        world.Run(1);
        const AgentState first = world.crowd.agent(a).state, second = world.crowd.agent(b).state;
        ASSERT_FALSE(first == NAV_AGENT_ON_CONNECTOR && second == NAV_AGENT_ON_CONNECTOR);
        hasWaited |= first == NAV_AGENT_NEAR_CONNECTOR || second == NAV_AGENT_NEAR_CONNECTOR;
    }
    EXPECT_TRUE(hasWaited);
    EXPECT_EQ(world.PositionOf(a).x, 13);
    EXPECT_EQ(world.PositionOf(b).x, 13);
}

TEST(Crowd, ALinkTakesItsLengthAtTwiceTheSpeed) {
    for (const float length : {10.f, 2.f}) {
        NavMeshPlan gap;
        for (float x : {0.f, 4 + length}) gap.AddRectangle({x, 0, 0}, 4, 2);
        gap.connectors = {{{4, 0, 1}, {4 + length, 0, 1}}};
        TestCrowd world(gap);
        const int agent = world.Send({1, 0, 1}, {7 + length, 0, 1}, {.maxSpeed = 1});
        int frames = 0;
        for (int i = 0; i < 1000; ++i, world.Run(1)) frames += world.crowd.agent(agent).isOnConnector();
        EXPECT_NEAR(frames, length / 2 * 50, 2) << length;
    }
}

TEST(Crowd, AnAgentTakesItsTimeOnALadder) {
    NavMeshPlan plan;
    for (float y : {0.f, 5.f}) plan.AddRectangle({0, y, 0}, 8, 4);
    plan.connectors = {{{4, 0, 2}, {4, 5, 2.000001f}}};
    TestCrowd world(plan);
    const int agent = world.Send({1, 0, 2}, {7, 5, 2}, {.maxSpeed = 1});
    for (int frame = 0; frame < 500; ++frame) {
        const Vector3f before = world.PositionOf(agent);
        world.Run(1);
        ASSERT_LT(distance(world.PositionOf(agent), before), 0.1f) << frame;
        ASSERT_LT(world.crowd.agent(agent).velocity.z, 0.1f) << "it would turn aside on the ladder";
    }
    EXPECT_EQ(world.PositionOf(agent), (Vector3f{7, 5, 2}));
}

TEST(Crowd, AnAgentTakesTheStairsToALadderThatStandsAboveIt) {
    NavMeshPlan plan;
    plan.tileSize = 16;
    plan.AddRectangle({0, 0, 0}, 4, 2);
    plan.polygons.push_back({{{4, 0, 0}, {4, 0, 2}, {8, 4, 2}, {8, 4, 0}}}); // the stairs
    for (float z : {0.f, 2.f}) plan.AddRectangle({8, 4, z}, 2, 2);
    plan.AddRectangle({0, 4, 2}, 8, 2);
    plan.AddRectangle({0, 8, 2}, 8, 2);
    plan.connectors = {{{3, 4, 2.5f}, {3, 8, 2.5f}}};
    TestCrowd world(plan);
    const int agent = world.Send({1, 0, 1.5f}, {1, 8, 3});
    float farthest = 0;
    for (int frame = 0; frame < 600; ++frame) {
        world.Run(1);
        farthest = std::max(farthest, world.PositionOf(agent).x);
    }
    EXPECT_GE(farthest, 8);
    EXPECT_EQ(world.PositionOf(agent), (Vector3f{1, 8, 3}));
}

TEST(Crowd, AllGetTheirTurnsAtABusyConnector) {
    NavMeshPlan plan = PlanFromMap({"......##......", "......##......", "......##......", "......##......"});
    plan.connectors = {{{11.5f, 0, 4}, {16.5f, 0, 4}}};
    TestCrowd world(plan);
    constexpr int kAgents = 12;
    const auto stopOf = [](int agent, bool isEast) {
        return Vector3f{isEast ? 26.f - float(agent / 4) * 2 : 2 + float(agent / 4) * 2, 0, 1 + float(agent % 4) * 2};
    };
    int crossings[kAgents] = {};
    for (int i = 0; i < kAgents; ++i) world.Send(stopOf(i, false), stopOf(i, true));
    for (int frame = 0; frame < 10000; ++frame) {
        world.Run(1);
        for (int i = 0; i < kAgents; ++i)
            if (world.crowd.remainingDistance(i) < 1.5f)
                world.crowd.requestDestination(i, world.At(stopOf(i, ++crossings[i] % 2 == 0)));
    }
    const auto [fewest, most] = std::ranges::minmax(crossings);
    EXPECT_GT(fewest, most / 2) << most;
}

TEST(Crowd, JobsGiveTheSerialResultAndAllocateNothing) {
    constexpr int kAgents = 200;
    JobScheduler jobs(3);
    TestCrowd serial(Field(16)), parallel(Field(16));
    for (TestCrowd* world : {&serial, &parallel})
        for (int i = 0; i < kAgents; ++i) {
            const Vector3f from{2 + 1.4f * float(i % 20), 0, 2 + 2.8f * float(i / 20)};
            world->Send(from, i % 2 ? Vector3f{32, 0, 32} - from : from + Vector3f{1, 0, 1}, {.importance = i % 3});
        }
    serial.Run(1);
    const long allocations = CountAllocations();
    serial.Run(149);
    EXPECT_EQ(CountAllocations(), allocations);
    parallel.Run(150, &jobs);
    for (int i = 0; i < kAgents; ++i) ASSERT_EQ(serial.PositionOf(i), parallel.PositionOf(i));

    EXPECT_EQ(AgentCrowd::countJobs(49, 2), 1);
    EXPECT_EQ(AgentCrowd::countJobs(500, 2), 10);
    EXPECT_EQ(AgentCrowd::countJobs(2000, 2), 12);
}

TEST(Crowd, ALongSearchTakesSeveralUpdatesAndACutPathIsPartial) {
    TestCrowd world(PlanFromMap({std::string(300, '.')}));
    const int agent = world.Send({1, 0, 1}, {599, 0, 1});
    world.Run(2);
    EXPECT_TRUE(world.crowd.agent(agent).destinationPending);
    EXPECT_EQ(world.crowd.remainingDistance(agent), kUnknownDistance) << "it hasn't arrived";
    world.Run(2);
    const Corridor& corridor = world.crowd.agent(agent).corridor;
    EXPECT_EQ(corridor.path().size(), 256u);
    EXPECT_TRUE(corridor.isPartial());
    EXPECT_EQ(corridor.target(), (Vector3f{512, 0, 1}));
}

TEST(Crowd, AnAgentWalksOnWhileItsNextPathIsSought) {
    TestCrowd world(PlanFromMap({std::string(300, '.')}));
    const int agent = world.Send({1, 0, 1}, {99, 0, 1});
    world.Run(50);
    const float x = world.PositionOf(agent).x;
    world.crowd.requestDestination(agent, world.At({499, 0, 1}));
    world.Run(2);
    EXPECT_TRUE(world.crowd.agent(agent).destinationPending);
    EXPECT_NEAR(world.PositionOf(agent).x, x + 0.14f, 0.001f);
}

TEST(Crowd, AnAgentFindsAPathToATargetThatKeepsMoving) {
    TestCrowd world(PlanFromMap({std::string(300, '.')}));
    const int agent = world.crowd.admitAgent({1, 0, 1}, {});
    for (int frame = 0; frame < 100; ++frame) {
        world.crowd.requestDestination(agent, world.At({401 + 2 * float(frame % 50), 0, 1}));
        world.Run(1);
    }
    EXPECT_GT(world.PositionOf(agent).x, 4);
}

TEST(Crowd, APathIsNeverCutOnAConnector) {
    NavMeshPlan plan = PlanFromMap({std::string(255, '.') + "#.."});
    plan.connectors = {{{509.5f, 0, 1}, {512.5f, 0, 1}}};
    TestCrowd world(plan);
    const int agent = world.Send({1, 0, 1}, {515, 0, 1});
    world.Run(4);
    EXPECT_EQ(world.crowd.agent(agent).corridor.lastPolygon(), world.At({509, 0, 1}).handle);
}

TEST(Crowd, AnAgentWalksOnFromWhereALongTeleportHasPutIt) {
    TestCrowd world(PlanFromMap({std::string(50, '.')}));
    const int agent = world.crowd.admitAgent({1, 0, 1}, {});
    world.crowd.warpAgent(agent, {91, 0, 1});
    world.crowd.requestDestination(agent, world.At({95, 0, 1}));
    world.Run(150);
    EXPECT_EQ(world.PositionOf(agent), (Vector3f{95, 0, 1}));
}

TEST(Crowd, IdleAgentsMakeRoomAndHaveNowhereToGo) {
    for (float offset : {0.3f, 0.f}) {
        TestCrowd world(Field(8));
        const int first = world.crowd.admitAgent({7.9f, 0, 7.9f}, {});
        const int second = world.crowd.admitAgent({7.9f - offset, 0, 7.9f}, {});
        world.Run(1);
        EXPECT_LT(distance(world.PositionOf(second), {7.9f - offset, 0, 7.9f}), 0.26f) << "a jump";
        world.Run(49);
        EXPECT_GT(distance(world.PositionOf(first), world.PositionOf(second)), 0.9f);
        EXPECT_EQ(world.crowd.remainingDistance(first), 0);
    }
}

TEST(Crowd, TheLatestDestinationHoldsAndASlotForgetsItsLastUser) {
    TestCrowd world(Field(8));
    const int agent = world.Send({1, 0, 1}, {5, 0, 5});
    world.crowd.shiftDestination(agent, world.At({5.5f, 0, 5}));
    world.crowd.requestDestination(agent, world.At({9, 0, 9}));
    world.Run(1);
    EXPECT_EQ(world.crowd.agent(agent).corridor.target(), (Vector3f{9, 0, 9}));
    world.crowd.shiftDestination(agent, world.At({11, 0, 9}));
    world.Run(1);
    EXPECT_EQ(world.crowd.agent(agent).corridor.lastPolygon(), world.At({11, 0, 9}).handle);

    world.crowd.requestDestination(agent, world.At({15, 0, 15}));
    world.crowd.releaseAgent(agent);
    EXPECT_EQ(world.crowd.admitAgent({-50, 0, 0}, {}), -1);
    ASSERT_EQ(world.crowd.admitAgent({1, 0, 1}, {}), agent);
    world.crowd.shiftDestination(agent, world.At({1.5f, 0, 1}));
    world.Run(100);
    EXPECT_EQ(world.PositionOf(agent), (Vector3f{1.5f, 0, 1}));
}

TEST(Corridor, MergesWhatAMoveHasVisited) {
    const auto merged = [](auto merge, std::vector<PolyHandle> visited) {
        std::vector<PolyHandle> buffer{1, 2, 3, 4, 0};
        buffer.resize(merge(buffer, 4, visited));
        return buffer;
    };
    EXPECT_THAT(merged(mergeMovedStart, {1, 2}), ElementsAre(2, 3, 4));
    EXPECT_THAT(merged(mergeMovedStart, {1, 8, 9}), ElementsAre(9, 8, 1, 2, 3));
    EXPECT_THAT(merged(mergeMovedEnd, {4, 3, 7}), ElementsAre(1, 2, 3, 7));
    EXPECT_THAT(merged(mergeMovedEnd, {4, 7, 8}), ElementsAre(1, 2, 3, 4, 7));
    EXPECT_THAT(merged(mergeShortcut, {1, 9, 4}), ElementsAre(1, 9, 4));
    EXPECT_THAT(merged(mergeShortcut, {7, 8}), ElementsAre(1, 2, 3, 4));
}

TEST(NeighbourGrid, ReportsEachItemOnceInTheOrderOfTheCellsAsFarAsTheyFit) {
    NeighbourGrid grid;
    grid.init(16);
    grid.add(65000, {0.5f, 0.5f, 1.5f, 1.5f});
    grid.add(64, {1.5f, 0.5f, 2.5f, 0.5f});
    grid.add(0, {2.5f, 1.5f, 2.5f, 1.5f});
    const auto query = [&](size_t most, int order) {
        std::vector<uint16_t> items(most);
        items.resize(grid.query({0, 0, 3, 3}, items, order));
        return items;
    };
    EXPECT_THAT(query(8, NeighbourGrid::kAscending), ElementsAre(65000, 64, 0));
    EXPECT_THAT(query(8, NeighbourGrid::kDescendingX | NeighbourGrid::kDescendingZ), ElementsAre(0, 65000, 64));
    EXPECT_THAT(query(2, NeighbourGrid::kAscending), ElementsAre(65000, 64));
}

TEST(VelocityPlanner, TurnsAwayFromAWallAhead) {
    VelocityPlanner planner;
    const VelocityPlanner::Mover agent{{}, {0, 0, 2}, {0, 0, 2}, 0.5f};
    Vector3f velocity;
    EXPECT_EQ(planner.sample(agent, 2, {}, velocity), 0);
    EXPECT_EQ(velocity, agent.desiredVelocity);
    planner.addSegment({-0.05f, 0, 0.5f}, {5, 0, 0.5f});
    EXPECT_LE(planner.sample(agent, 2, {}, velocity), 66);
    EXPECT_LT(velocity.x / velocity.z, -0.1f);
}

TEST(PathRequestQueue, TracesASearchAndDropsResultsThatNoOneTakes) {
    TestNavMesh world(PlanFromMap({"...."}));
    PathRequestQueue queue;
    queue.init(16, 64, world.mesh);
    const PathEnds ends{world.At({1, 0, 1}).handle, world.At({5, 0, 1}).handle, {1, 0, 1}, {5, 0, 1}};
    const auto taken = queue.request(ends, world.filter, true), left = queue.request(ends, world.filter);
    for (int update = 0; update < 3; ++update) queue.update(100);

    PolyHandle path[16];
    int count;
    uint32_t stamp;
    SearchTrace trace;
    EXPECT_EQ(queue.takeResult(taken, path, count, stamp, &trace), NAV_RESULT_OK);
    EXPECT_THAT(trace.parents, ElementsAre(-1, 0, 1));
    queue.update(100);
    EXPECT_EQ(queue.status(left), NAV_RESULT_FAILED);

    PathRequestQueue::Ticket last = 0;
    while (const auto ticket = queue.request(ends, world.filter)) last = ticket;
    queue.cancel(last);
    EXPECT_NE(queue.request(ends, world.filter), 0u);
}
